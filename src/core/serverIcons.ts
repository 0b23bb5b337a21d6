/** Icons for things that the server identifies only by id. */

/** The four built-in location tags, by id; other tags have no icon. */
export const TAG_ICONS: Readonly<Record<string, string>> = {
  '596c4055-dff0-4fea-ae88-ed0b7fe22d8e': 'speedometer',
  '1b3287f1-cc8a-4f24-bd65-79ce46f1f710': 'thumb-up',
  'b2402de0-8fc9-44ad-b252-792a10c90073': 'account-group',
  '0ebf72a3-0627-401f-bed9-57c754e1df19': 'recycle-variant',
}

export const AMENITY_ICONS = {
  PROJECTOR: 'video-outline',
  REFRESHMENTS: 'coffee-outline',
  VIDEO_CONFERENCING: 'account-group',
  CHECKBOX: 'check',
  VIDEO: 'video',
  SEATING_CAPACITY: 'seat-outline',
} as const

export const SERVICE_TYPE_ICONS: Readonly<Record<string, string>> = {
  1: 'video-account',
  2: 'silverware-fork-knife',
  3: 'video-wireless-outline',
  4: 'star-outline',
  5: 'wifi',
  6: 'view-grid-outline',
  7: 'thumb-up-outline',
  8: 'eye-off-outline',
}

export function serviceTypeIcon(servicetype: number | string): string {
  return SERVICE_TYPE_ICONS[servicetype] ?? 'circle-small'
}
