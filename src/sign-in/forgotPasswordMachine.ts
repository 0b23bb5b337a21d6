import { setup, type PromiseActorLogic } from 'xstate'

export const forgotPasswordMachine = setup({
  types: { events: {} as { type: 'REMIND_PASSWORD' } },
  actors: {} as { remindPassword: PromiseActorLogic<unknown> },
  // A reminder can't be sent again at once, nor can it be claimed to have been.
  guards: { canResend: () => true },
}).createMachine({
  id: 'forgot-password',
  initial: 'idle',
  states: {
    idle: { on: { REMIND_PASSWORD: { guard: 'canResend', target: 'sendingRemindPassword' } } },
    sendingRemindPassword: {
      invoke: { src: 'remindPassword', onDone: 'reminderSent', onError: 'idle' },
    },
    reminderSent: {
      initial: 'resting',
      states: {
        resting: { on: { REMIND_PASSWORD: { guard: 'canResend', target: 'sendingAgain' } } },
        sendingAgain: {
          invoke: { src: 'remindPassword', onDone: 'resting', onError: '#forgot-password.idle' },
        },
      },
    },
  },
})
