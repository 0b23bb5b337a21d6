/** What an organisation has that uses everything. */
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

/** With it, phones also tell what automatic check-in does, step by step. */
export const supportFlags = { 'FF-autocheckin-debug': 'enabled' }
