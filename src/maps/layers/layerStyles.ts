export interface LayerStyle {
  id:
    | 'availability' // which places are free and which are taken
    | 'location_icon' // where a place can be picked
    | 'location_selected' // chosen for a reservation
    | 'location_current' // the place being viewed
    | 'location_current_colleague' // where somebody was just found
    | 'overlay' // the card that points at a place
  /** The marked places; without it all of the plan. */
  locations?: readonly number[]
}

interface Marked {
  availability?: boolean
  icons?: boolean
  selected?: readonly number[]
  /** A single one gets no pin of its own where it is also selected. */
  current?: number | readonly number[]
  currentColleague?: number
  /** Whether the map's `sign-post` points at the current place. */
  overlay?: boolean
}

/** Builds the `layerStyles` prop, which says what to mark on a map. */
export function buildLayerStyles({
  availability,
  icons,
  selected = [],
  current,
  currentColleague,
  overlay,
}: Marked = {}): LayerStyle[] {
  const styles: LayerStyle[] = []
  if (availability) styles.push({ id: 'availability' })
  if (icons) styles.push({ id: 'location_icon' })
  styles.push({ id: 'location_selected', locations: [...selected] })
  if (current !== undefined) {
    const locations =
      typeof current === 'number' ? [current].filter((id) => id && !selected.includes(id)) : current
    styles.push({ id: 'location_current', locations: [...locations] })
  }
  if (overlay && typeof current === 'number') styles.push({ id: 'overlay', locations: [current] })
  if (currentColleague !== undefined)
    styles.push({ id: 'location_current_colleague', locations: [currentColleague] })
  return styles
}
