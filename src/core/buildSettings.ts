/**
 * The values of a deployment, fixed when the client is built. Those here are examples: put the
 * addresses and keys of your own booking service in their place.
 */

const isProduction = import.meta.env.MODE === 'production'

/** In every other mode the booking server stands behind the page itself. */
const ownOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin

/**
 * Base addresses of the booking service. An organisation named by a bare word, such as "acme", is
 * reached through the first one; sign-in asks all of them where an organisation is at home.
 */
export const PRODUCTION_SERVERS: readonly string[] = isProduction
  ? ['https://booking.example.com', 'https://booking-us.example.com']
  : [ownOrigin]

/** Takes the place of the production servers while test mode is on. */
export const TEST_SERVERS: readonly string[] = isProduction
  ? ['https://booking.test.example.com', 'https://booking-us.test.example.com']
  : [ownOrigin]

/**
 * Domains of the booking service, also those of its previews and tests. What administrators' scripts
 * ask of them or of a host below them carries the login token.
 */
export const SERVICE_DOMAINS: readonly string[] = [
  'booking.example.com',
  'booking-us.example.com',
  'preview.example.com',
  'test.example.com',
]

/** What the code of the administrators' reports for floor plans begins with. */
export const MAP_LAYER_MARKER = '//openlayers'

/** Servers whose host begins with one of these labels have no content host beside them. */
export const CDN_EXEMPT_LABELS: readonly string[] = ['self', 'booking', 'booking-us', 'preview']

/** The label that turns a server's host into its content host: a.example.com, a.cdn.example.com. */
export const CONTENT_HOST_LABEL = 'cdn'

/** The help centre that administrators are led to. */
export const SUPPORT_PORTAL_URL = 'https://support.example.com/help-center'

/** Where people who can't sign in find someone to ask. */
export const CONTACT_PAGE_URL = 'https://www.example.com/contact'

/** Store pages of the older native app, for organisations that still use it. */
export const OLDER_APP_STORE_LINKS = {
  ios: 'https://apps.example.com/ios/booking',
  android: 'https://apps.example.com/android/booking',
}

/**
 * Streets for the map of buildings. The address holds {x}, {y} and {z}, and {key} where the service
 * wants a key. Without an address, the map shows land and sea.
 */
export const MAP_TILES = { address: '', key: '', attribution: '' }

/** Where people hear of the desks that are planned for them, over a web socket. */
export const PLANNING_ADDRESS = isProduction ? 'wss://planning.example.com' : ownOrigin
