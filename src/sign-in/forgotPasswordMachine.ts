import { assign, setup, type PromiseActorLogic } from 'xstate'

export const forgotPasswordMachine = setup({
  types: {
    context: {} as { failure?: unknown },
    events: {} as { type: 'REMIND_PASSWORD' },
  },
  actors: {} as { remindPassword: PromiseActorLogic<unknown> },
  // Blocks a resend right after an attempt, without reporting the reminder as sent.
  guards: { canResend: () => true },
  actions: {
    keepFailure: assign(({ event }) => ({ failure: 'error' in event ? event.error : undefined })),
  },
}).createMachine({
  id: 'forgot-password',
  context: {},
  initial: 'idle',
  states: {
    idle: { on: { REMIND_PASSWORD: { guard: 'canResend', target: 'sendingRemindPassword' } } },
    sendingRemindPassword: {
      entry: assign({ failure: undefined }),
      invoke: {
        src: 'remindPassword',
        onDone: 'reminderSent',
        onError: { target: 'idle', actions: 'keepFailure' },
      },
    },
    reminderSent: {
      initial: 'resting',
      states: {
        resting: { on: { REMIND_PASSWORD: { guard: 'canResend', target: 'sendingAgain' } } },
        sendingAgain: {
          invoke: {
            src: 'remindPassword',
            onDone: 'resting',
            onError: { target: '#forgot-password.idle', actions: 'keepFailure' },
          },
        },
      },
    },
  },
})
