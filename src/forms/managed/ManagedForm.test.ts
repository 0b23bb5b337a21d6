/*
 * Drives ManagedForm in a browser, both through its rendered fields and through the api that its
 * slot receives. Between them the tests check when errors appear, when a submit is held back,
 * where focus goes, and how a save succeeds, fails or is repeated. Most mount the form with
 * showForm, which hands back the record, the api and locators for the controls; the others build a
 * smaller form of their own.
 */
import { email, nonEmpty, object, pipe, string } from 'valibot'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, type Component, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vAutoFocus } from '@/ui/keyboard/vAutoFocus'
import type { FormApi } from './formApi'
import FormElement from '../FormElement.vue'
import FormInput from '../FormInput.vue'
import { FormObject } from './FormObject'
import FormSubmitButton from '../FormSubmitButton.vue'
import ManagedForm from './ManagedForm.vue'

/**
 * The values that showForm starts with satisfy both fields, so a form is valid until a test edits
 * it.
 */
const schema = object({
  name: pipe(string(), nonEmpty('Enter a name')),
  email: pipe(string(), nonEmpty('Enter an address'), email('Not an address')),
})

/**
 * The listeners are spread into the props, so a test passes handlers such as onSubmit by their Vue
 * names. The slot function runs during rendering and stores the api it is given, which is why the
 * api can be returned once show has resolved.
 */
async function showForm(listeners: Record<string, unknown> = {}) {
  const contact = new FormObject({ name: 'Mira', email: 'mira@norvale.example' })
  let api: FormApi | undefined
  const form = await show(
    ManagedForm as Component,
    { object: contact, schema, ...listeners },
    {
      default: (given: FormApi) => {
        api = given
        return h(FormElement, () => [
          withDirectives(h(FormInput, { property: 'name', label: 'Name' }), [[vAutoFocus]]),
          h(FormInput, { property: 'email', label: 'Email' }),
          h(FormSubmitButton, { text: 'Save' }),
        ])
      },
    },
  )
  if (!api) throw new Error('The form yielded nothing')
  return {
    contact,
    api,
    form,
    name: form.getByLabelText('Name'),
    email: form.getByLabelText('Email'),
    save: form.getByRole('button', { name: 'Save' }),
  }
}

test('errors show beside a field once its changed text is left, and hold the submit back', async () => {
  const { form, name, email, save } = await showForm()
  await expect.element(name).toHaveFocus()
  // Nothing is edited yet and the button is enabled all the same: without a disabled prop it does
  // not wait for changes.
  await expect.element(save).toBeEnabled()

  // Text without an @ passes nonEmpty but fails the email rule, so there is exactly one message to
  // look for.
  await userEvent.fill(email, 'mira')
  await expect.element(save).toBeDisabled()
  // The error already exists and blocks the save, but it stays hidden until the field counts as
  // interacted with.
  expect(form.getByText('Not an address').elements()).toHaveLength(0)
  await expect.element(email).not.toHaveAttribute('aria-describedby')

  await userEvent.tab()
  await expect.element(email).toHaveAccessibleDescription('Not an address')
  await expect.element(form.getByRole('alert').nth(1)).toHaveTextContent('Not an address')

  // This is the original address again, so the record is pristine while the button is enabled.
  // Reaching the valid state also empties the error list, which removes the description.
  await userEvent.fill(email, 'mira@norvale.example')
  await expect.element(save).toBeEnabled()
  await expect.element(email).not.toHaveAttribute('aria-describedby')
})

test('a save disables the fields until it is done, and a checkpoint makes the form unchanged', async () => {
  // The save stays pending until this target fires "done", which leaves time to look at the busy
  // form.
  const saving = new EventTarget()
  const onSubmit = vi.fn(
    () => new Promise((resolve) => saving.addEventListener('done', () => resolve('saved'))),
  )
  // The callback names contact before the next line declares it. That works because it runs only
  // after a submit, when contact has its value.
  const onSuccess = vi.fn(() => contact.checkpoint())
  const { contact, api, name, email, save } = await showForm({ onSubmit, onSuccess })
  expect(api.state.disableSubmit).toBe(true)

  await userEvent.fill(name, 'Mira Oduya')
  await expect.element(save).toBeEnabled()
  expect(api.state).toMatchObject({ changes: { name: 'Mira Oduya' }, disableSubmit: false })
  await userEvent.keyboard('{Enter}')
  await expect.element(name).toBeDisabled()
  await expect.element(email).toBeDisabled()
  await expect.element(save).toBeDisabled()
  // The busy state has no transition for SUBMIT, so a second submit is dropped and the call list
  // below still holds one entry. That entry is the whole record, not just the changed name.
  api.fns.submit()
  expect(onSubmit.mock.calls).toEqual([[{ name: 'Mira Oduya', email: 'mira@norvale.example' }]])

  saving.dispatchEvent(new Event('done'))
  await expect.element(name).toBeEnabled()
  await expect.element(name).toHaveFocus()
  expect(onSuccess).toHaveBeenCalledWith('saved')
  // The checkpoint emptied the patches, and the CHANGE raised on success made the chart look at
  // the record again. Without that event it would still count as changed.
  expect(api.state).toMatchObject({ isUnchanged: true, isBusy: false, changes: {} })
})

test('whoever saves by keyboard stays in the form, though there is nothing more to save', async () => {
  const contact = new FormObject({ name: 'Mira' })
  const form = await show(
    ManagedForm as Component,
    { object: contact, onSuccess: () => contact.checkpoint() },
    {
      // This button also follows disableSubmit, so it is disabled as soon as the checkpoint leaves
      // nothing to save.
      default: ({ state }: FormApi) =>
        h(FormElement, () => [
          h(FormInput, { property: 'name', label: 'Name' }),
          h(FormSubmitButton, { text: 'Save', disabled: state.disableSubmit }),
        ]),
    },
  )
  await userEvent.fill(form.getByLabelText('Name'), 'Jun')
  const save = form.getByRole('button', { name: 'Save' })
  await expect.element(save).toBeEnabled()
  await userEvent.tab()
  await expect.element(save).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(save).toBeDisabled()
  // A disabled button can't keep the keyboard focus, so the form's field has to receive it.
  await expect.element(form.getByLabelText('Name')).toHaveFocus()
})

test('a failed save keeps what was entered and can be tried again', async () => {
  const failure = new Error('No connection')
  // The first call rejects and later ones resolve, so the same form sees a failure and then a
  // success.
  const onSubmit = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue(undefined)
  const onError = vi.fn()
  const { api, name, save } = await showForm({ onSubmit, onError })

  await userEvent.fill(name, 'Jun')
  await save.click()
  await expect.poll(() => api.state.isError).toBe(true)
  expect(onError).toHaveBeenCalledWith(failure)
  await expect.element(name).toHaveValue('Jun')

  await save.click()
  await expect.poll(() => api.state.isError).toBe(false)
  expect(onSubmit).toHaveBeenCalledTimes(2)
})

test('the screen hears of every validation, and fields can be kept quiet', async () => {
  const onAfterChange = vi.fn()
  const { api, form } = await showForm({ onAfterChange })

  // Going through the api changes the value without touching the input, so the field does not
  // count as interacted with.
  api.fns.updateProperty('name', '')
  // The change is still being validated.
  api.fns.submit()
  // The edit moved validation out of its valid state, which the submit guard requires, so the
  // event was dropped rather than queued.
  expect(api.state.isBusy).toBe(false)
  await expect
    .poll(() => onAfterChange.mock.lastCall?.[0].validationErrors)
    .toEqual([{ path: 'name', message: 'Enter a name' }])

  api.fns.handleFieldInteraction('name')
  await expect.element(form.getByLabelText('Name')).toHaveAccessibleDescription('Enter a name')
  // Blur takes the name off the interacted list. The error itself remains; only its display ends.
  api.fns.handleFieldBlur('name')
  await expect.element(form.getByLabelText('Name')).not.toHaveAttribute('aria-describedby')
})

// With no schema validation yields no errors, so the form becomes valid and the guard lets the
// submit through.
test('a form without a record or schema can be submitted', async () => {
  const onSubmit = vi.fn()
  const form = await show(
    ManagedForm as Component,
    { onSubmit },
    { default: () => h(FormElement, () => h(FormSubmitButton, { text: 'Go' })) },
  )
  await form.getByRole('button').click()
  expect(onSubmit).toHaveBeenCalledOnce()
})
