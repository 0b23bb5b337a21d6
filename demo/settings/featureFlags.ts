/** The flags of an organisation that uses every feature. */
export const featureFlags = {
  'FF-kestrune': 'enabled',
  'FF-week-view': 'enabled',
  'FF-live-view': 'enabled',
  'FF-kq-scheduler': 'enabled',
  'FF-kq-admin': 'enabled',
  'FF-public-groups': 'enabled',
  'FF-auto-checkin': 'enabled',
  'FF-home-location': 'true',
  'FF-exchange-availability': 'enabled',
  'FF-legacy-findacolleague': 'enabled',
  'FF-teams-app': 'enabled',
  'FF-support-portal': 'enabled',
  'FF-quick-book': 'enabled',
  'FF-reservation-suggestion': '[1,3]',
  'FF-usage-tracking': 'enabled',
  'FF-legacy-links': '[2]',
}

/** Extra flags for administrators: phones log each step of automatic check-in. */
export const supportFlags = { 'FF-autocheckin-debug': 'enabled' }
