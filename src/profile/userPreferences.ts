/** Keys of the preference store. They are part of people's stored data: none may change. */

/** Maps the names used in the code to the stored keys. */
export const USER_PREFERENCES = {
  firstDayOfWeek: 'fDOW',
  mobileTheme: 'mTh',
  mobileAlwaysShowMapView: 'mASMV',
  mobileShowMapViewWhereFloorplan: 'mSMVWF',
  wideShowMapViewWhereFloorplan: 'search_displaymap_for_edit',
  mobileAgendaShowFreeTime: 'mASFT',
  mobileShowDirectionsBetweenRes: 'mSDBR',
  mobileWeekViewFilters: 'mWKVF',
  mobileLaunchPage: 'mLP',
  weekViewDisplaySettings: 'WKVds',
  autoCheckInFeature: 'aci',
  autoCheckInFeatureBanner: 'acib',
  mobileLiveViewDisplaySettings: 'mLVDS',
  startNewReservationOnFormChange: 'sNROFC',
  mobileWeekViewExpandSuggestions: 'mWVES',
  wideWeekViewExpandSuggestions: 'wWVES',
  schedulerDefaultForm: 'schDF',
  schedulerHideNonWorkingHours: 'schHNWH',
  schedulerViewNameKQ: 'scheduler_view_name_kq',
  schedulerTimeInterval: 'schTI',
  schedulerKeepSelected: 'schKS',
  schedulerAdvancedSearch: 'schAS',
  schedulerSelectedTimezones: 'schSTZs',
  mobileForceTimezoneSelector: 'mFTS',
} as const

export const PROFILE_KEYS = {
  /** Search filter of the default booking form; those of other forms add the form's id. */
  CACHE_FILTER_KEY: 'cfk',
  HOME_LOCATION: 'hl',
  /** The accepted privacy notice: its version and when. */
  PRIVACY_NOTICE: 'pvno',
  /** Data stored by administrators' scripts. */
  LAUNCH_DATA: 'ld',
  /** Office days per week, where that differs from the number of stored work periods. */
  OFFICE_DAYS_COUNT: 'sod',
} as const

/** Monday. */
export const DEFAULT_WEEK_START_DAY_INDEX = 1

/** The server's classic scheduler page. */
export const SCHEDULER_END_POINT = 'scheduler.aspx'

/** The two views of search results. */
export const VIEW_TYPE = { LIST_VIEW: 'list-view', MAP_VIEW: 'map-view' } as const
export type ViewType = (typeof VIEW_TYPE)[keyof typeof VIEW_TYPE]

type Values = Record<string, unknown>

export function getUserPreferences(values: Values): Values {
  return pick(values, (name) => Object.hasOwn(USER_PREFERENCES, name))
}

export function filterOutUserPreferences(values: Values): Values {
  return pick(values, (name) => !Object.hasOwn(USER_PREFERENCES, name))
}

function pick(values: Values, isWanted: (name: string) => boolean): Values {
  return Object.fromEntries(Object.entries(values).filter(([name]) => isWanted(name)))
}
