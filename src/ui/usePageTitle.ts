import { onScopeDispose, shallowReactive, watchEffect } from 'vue'

/** The titles of the pages on screen, outermost first. */
const titles = shallowReactive(new Set<() => string>())

const ownTitle = document.title

watchEffect(() => {
  const shown = Array.from(titles, (title) => title()).filter(Boolean)
  document.title = shown.toReversed().join(' | ') || ownTitle
})

/** Adds the page's title to the document title, before those of its parent pages. */
export function usePageTitle(title: () => string) {
  titles.add(title)
  onScopeDispose(() => titles.delete(title))
}
