/*
 * Mounts each control without a checked value and presses its label text. The handler must get
 * true exactly once, yet the box must end up unchecked, because this owner never changes its
 * value.
 */
import { expect, test, vi } from 'vitest'
import { show } from '@/core/testing'
import Checkbox from './Checkbox.vue'
import ToggleSwitch from './ToggleSwitch.vue'

test.for([
  { name: 'check box', component: Checkbox },
  { name: 'switch', component: ToggleSwitch },
])(
  'a press anywhere on the row of a $name is reported, and shown once the owner follows',
  async ({ component }) => {
    const onClick = vi.fn()
    const shown = await show(component, { label: 'Only free locations', onClick })
    await shown.getByText('Only free locations').click()
    expect(onClick).toHaveBeenCalledExactlyOnceWith(true)
    await expect.element(shown.getByRole('checkbox')).not.toBeChecked()
  },
)
