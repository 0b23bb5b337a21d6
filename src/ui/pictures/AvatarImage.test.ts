import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { show } from '@/core/testing'
import AvatarImage from './AvatarImage.vue'

test('initials stand in for a picture that doesn’t load, and the next one is shown', async () => {
  const img = ref('data:image/png;base64,broken')
  await show({ render: () => h(AvatarImage, { img: img.value, name: 'Mira Oduya' }) })
  await vi.waitFor(() => expect(document.body.textContent).toContain('MO'))
  img.value = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>'
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('MO'))
})
