import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type Component, defineComponent, h, ref } from 'vue'
import { show } from '@/core/testing'
import { useOverlay } from '@/ui/dialogs/useOverlay'
import MultiSelectCombobox from './MultiSelectCombobox.vue'
import NumberStepper from './NumberStepper.vue'
import RangeSlider from './RangeSlider.vue'
import SimpleSelect from './SimpleSelect.vue'
import StepperButton from './StepperButton.vue'
import TextArea from './TextArea.vue'

/** Renders a control that gets each emitted value back as its prop, and records the values. */
async function showOwned(control: unknown, first: unknown, props: Record<string, unknown>) {
  const value = ref(first)
  const reports: unknown[] = []
  const onChange = (next: unknown) => {
    reports.push(next)
    value.value = next
  }
  const shown = await show({
    render: () => h(control as Component, { ...props, value: value.value, onChange }),
  })
  return { shown, reports }
}

const steps = { decrementValueString: 'Fewer', incrementValueString: 'More' }

test('a select offers the empty choice only where nothing or a clearing can be chosen', async () => {
  const list = [
    { id: 5, name: 'Five' },
    { id: '7', name: 'Seven' },
  ]
  const onOptionClick = vi.fn()
  const texts = { emptyOptionString: 'Choose', noOptionsString: 'None here', onOptionClick }
  const cases = [
    { props: { list }, options: ['Choose', 'Five', 'Seven'], value: '' },
    { props: { list, currentValue: 5 }, options: ['Five', 'Seven'], value: '5' },
    // An id of another type is another id.
    { props: { list, currentValue: 7 }, options: ['Five', 'Seven'], value: '' },
    { props: { list, hideEmptyOption: true }, options: ['Five', 'Seven'], value: '' },
    { props: { list: [] }, options: ['None here'], value: '' },
    {
      props: { list, currentValue: 5, allowClear: true },
      options: ['Choose', 'Five', 'Seven'],
      value: '5',
    },
  ]
  for (const { props, options, value } of cases) {
    const shown = await show(SimpleSelect as Component, { ...texts, ...props })
    const select = shown.getByRole('combobox')
    expect(
      select
        .element()
        .textContent?.trim()
        .split(/\s{2,}|(?<=[a-z])(?=[A-Z])/),
    ).toEqual(options)
    expect(select.element()).toHaveProperty('value', value)
  }

  const last = await show(SimpleSelect as Component, { ...texts, ...cases.at(-1)?.props })
  await last.getByRole('combobox').selectOptions('Seven')
  await last.getByRole('combobox').selectOptions('Choose')
  expect(onOptionClick.mock.calls).toEqual([[list[1]], [undefined]])
  // The parent didn't change the value.
  await expect.element(last.getByRole('combobox')).toHaveValue('5')
})

test('a slider that goes below zero can stand at zero', async () => {
  const shown = await show(RangeSlider as Component, { value: '0', minValue: -10, maxValue: 10 })
  await expect.element(shown.getByRole('slider')).toHaveValue('0')
})

test('a slider reports only numbers within its bounds', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { shown, reports } = await showOwned(RangeSlider, 0, { minValue: 10, maxValue: 60 })
  const box = shown.getByRole('spinbutton')
  await expect.element(shown.getByRole('slider')).toHaveValue('10')

  await userEvent.fill(box, '70')
  await expect.element(box).toHaveAttribute('aria-invalid', 'true')
  await expect.element(box).toHaveValue(70)
  expect(reports).toEqual([])

  await userEvent.fill(box, '50')
  await expect.element(box).not.toHaveAttribute('aria-invalid')
  await expect.element(shown.getByRole('slider')).toHaveValue('50')
  expect(reports).toEqual(['50'])
})

test('a held stepper button goes on to the bound, a key steps once, and Tab moves on', async () => {
  const { shown, reports } = await showOwned(NumberStepper, 3, { ...steps, label: 'People' })
  const fewer = shown.getByRole('button', { name: 'Fewer' })
  vi.useFakeTimers()
  fewer.element().dispatchEvent(new PointerEvent('pointerdown', { button: 0 }))
  expect(reports).toEqual([2])
  for (let i = 0; i < 5; i++) await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
  expect(reports).toEqual([2, 1, 0])

  await userEvent.click(shown.getByLabelText('People'))
  await userEvent.tab()
  await expect.element(shown.getByRole('button', { name: 'More' })).toHaveFocus()
  await userEvent.keyboard(' {Enter}')
  expect(reports).toEqual([2, 1, 0, 1, 2])
  await userEvent.tab()
  expect(reports).toHaveLength(5)
})

test('a tap on a stepper counts once, a resting finger repeats, and a scroll changes nothing', async () => {
  const { shown, reports } = await showOwned(NumberStepper, 3, { ...steps, label: 'People' })
  const more = shown.getByRole('button', { name: 'More' }).element()
  const touch = (...types: string[]) => {
    for (const type of types)
      more.dispatchEvent(new PointerEvent(type, { pointerType: 'touch', button: 0, detail: 1 }))
  }
  vi.useFakeTimers()
  touch('pointerdown')
  await vi.advanceTimersByTimeAsync(300)
  // The browser scrolls from here on.
  touch('pointercancel')
  await vi.advanceTimersByTimeAsync(1000)
  expect(reports).toEqual([])

  touch('pointerdown', 'pointerup', 'click')
  expect(reports).toEqual([4])

  touch('pointerdown')
  await vi.advanceTimersByTimeAsync(700)
  touch('pointerup', 'click')
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  expect(reports).toEqual([4, 5, 6])
})

test('a double click that opens a panel leaves the stepper under it as it was', async () => {
  const isOpen = ref(false)
  const onChange = vi.fn()
  const Panel = defineComponent(() => {
    const panel = ref<HTMLElement | null>(null)
    useOverlay({ element: () => panel.value })
    return () => h('div', { ref: panel }, h(StepperButton, { ...place, ...plus, onStep: onChange }))
  })
  const place = { style: 'position: fixed; inset: 0 auto auto 0; width: 99px; height: 99px' }
  const plus = { icon: 'plus', isAtBound: false, 'aria-label': 'More' } as const
  const shown = await show({
    render: () => [
      h('button', { ...place, onClick: () => (isOpen.value = true) }, 'Seats'),
      isOpen.value && h(Panel),
    ],
  })
  await shown.getByRole('button', { name: 'Seats' }).dblClick()
  const more = shown.getByRole('button', { name: 'More' })
  await expect.element(more).toBeVisible()
  expect(onChange).not.toHaveBeenCalled()
  await new Promise((resolve) => setTimeout(resolve, 500))
  await more.click()
  expect(onChange).toHaveBeenCalledOnce()
})

test('a stepper goes on from what it shows, also where the stored value is out of bounds', async () => {
  const bounds = { minValue: 2, maxValue: 12, ...steps }
  const above = await showOwned(NumberStepper, 30, bounds)
  await above.shown.getByRole('button', { name: 'Fewer' }).click()
  const below = await showOwned(NumberStepper, 0, bounds)
  await below.shown.getByRole('button', { name: 'More' }).click()
  expect([above.reports, below.reports]).toEqual([[11], [3]])
})

test('a stepper starts at its least value and undoes what is typed out of bounds', async () => {
  const bounds = { minValue: 2, maxValue: 12, ...steps }
  const { shown, reports } = await showOwned(NumberStepper, undefined, bounds)
  const field = shown.getByRole('spinbutton')
  await shown.getByRole('button', { name: 'Fewer' }).click({ force: true })
  await shown.getByRole('button', { name: 'More' }).click()
  expect(reports).toEqual([3])

  for (const [typed, value] of [
    ['12', 12],
    ['70', 12],
    ['11.6', 12],
    ['', 12],
  ] as const) {
    await userEvent.fill(field, typed)
    await userEvent.tab()
    await expect.element(field).toHaveValue(value)
  }
  await shown.getByRole('button', { name: 'More' }).click({ force: true })
  expect(reports).toEqual([3, 12, 12, 12, 12])
})

test.each([
  ['12', 'More', 13],
  ['12', 'Fewer', 11],
  ['20', 'More', 20],
  ['70', 'More', 3],
])('a stepper takes a typed %s before "%s" is pressed', async (typed, name, value) => {
  const { shown, reports } = await showOwned(NumberStepper, 2, {
    minValue: 2,
    maxValue: 20,
    ...steps,
  })
  await userEvent.fill(shown.getByRole('spinbutton'), typed)
  await shown.getByRole('button', { name }).click({ force: true })
  await expect.element(shown.getByRole('spinbutton')).toHaveValue(value)
  expect(reports).toEqual([value])
})

test('several choices are filtered, chosen by key and removed at their chip', async () => {
  const { shown, reports } = await showOwned(MultiSelectCombobox, 1 + 4 + 64, {
    isBitwiseType: true,
    source: [
      { id: 1, name: 'Screen' },
      { id: 2, name: 'Whiteboard' },
      { id: 4, name: 'Hearing loop' },
    ],
    labelText: 'Equipment',
    strings: { removeButton: 'Remove', hideOptions: 'Hide', showOptions: 'Show' },
  })
  expect(shown.getByRole('button', { name: 'Remove' }).elements()).toHaveLength(2)

  await userEvent.fill(shown.getByLabelText('Equipment'), 'BOARD')
  await expect.element(shown.getByRole('option')).toHaveAccessibleName('Whiteboard')
  await userEvent.tab()
  await expect.element(shown.getByRole('button', { name: 'Hide' })).toHaveFocus()
  await userEvent.tab()
  await userEvent.keyboard('{ArrowDown} ')
  await expect.element(shown.getByRole('option')).toHaveAttribute('aria-selected', 'true')

  await shown.getByRole('button', { name: 'Remove' }).first().click()
  // The bit that the source doesn't know stays.
  expect(reports).toEqual([
    ['1', '4', '64', '2'],
    ['2', '4', '64'],
  ])
})

test('Enter, Escape and a press beside a list of choices concern the list alone', async () => {
  const onSubmit = vi.fn((event: Event) => event.preventDefault())
  const shown = await show(() =>
    h('form', { onSubmit }, [
      h(MultiSelectCombobox, {
        source: [
          { id: 1, name: 'Screen' },
          { id: 2, name: 'Board' },
        ],
        value: [2],
        labelText: 'Equipment',
        strings: { removeButton: 'Remove', hideOptions: 'Hide', showOptions: 'Show' },
      }),
      h('button', 'Save'),
    ]),
  )
  const field = shown.getByLabelText('Equipment')
  const list = shown.getByRole('listbox')
  await field.click()
  await userEvent.keyboard('{Enter}')
  expect(onSubmit).not.toHaveBeenCalled()
  await userEvent.keyboard('{ArrowDown}{Escape}')
  await expect.element(list).not.toBeInTheDocument()
  await expect.element(field).toHaveFocus()

  await userEvent.keyboard('s')
  await expect.element(list).toBeVisible()
  await userEvent.click(document.body, { position: { x: 380, y: 800 } })
  await expect.element(list).not.toBeInTheDocument()
})

test('a text area reports leaving it only once its text was changed', async () => {
  const onBlur = vi.fn()
  const onInput = vi.fn()
  const shown = await show(TextArea, {
    label: 'Notes',
    hint: 'Everyone reads this',
    onBlur,
    onInput,
  })
  const area = shown.getByLabelText('Notes')
  await expect.element(area).toHaveAccessibleDescription('Everyone reads this')
  await area.click()
  await userEvent.tab()
  expect(onBlur).not.toHaveBeenCalled()
  await userEvent.fill(area, 'At noon')
  await userEvent.tab()
  expect(onInput).toHaveBeenLastCalledWith('At noon')
  expect(onBlur).toHaveBeenCalledOnce()
})
