/*
 * Mounts a picker beneath a wrapper component, because provide reaches only descendants.
 */
import { h, provide, type Component } from 'vue'
import { show } from '@/core/testing'
import { pickerServicesKey, type PickerServices } from './pickerServices'
import { samplePickerServices } from './samplePickerServices'

/** Renders a picker in a test, with the sample services. */
export function showPicker(
  picker: Component,
  props: Record<string, unknown> = {},
  services: Partial<PickerServices> = {},
) {
  return show({
    setup() {
      // The merge is shallow: a service passed in replaces the whole sample service of that name.
      provide(pickerServicesKey, { ...samplePickerServices(), ...services })
      return () => h(picker, props)
    },
  })
}
