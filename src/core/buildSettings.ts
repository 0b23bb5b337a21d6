/**
 * The values of a deployment, fixed when the client is built. Those here are examples: put the
 * addresses and keys of your own booking service in their place.
 */

const isProduction = import.meta.env.MODE === 'production'

/** Outside production, the booking server is on the page's own origin. */
const ownOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin

/**
 * Base URLs of the booking service. An organisation named by a bare word, such as "acme", is
 * reached through the first one; sign-in queries all of them to find the organisation's server.
 */
export const PRODUCTION_SERVERS: readonly string[] = isProduction
  ? ['https://booking.example.com', 'https://booking-us.example.com']
  : [ownOrigin]

/** Takes the place of the production servers while test mode is on. */
export const TEST_SERVERS: readonly string[] = isProduction
  ? ['https://booking.test.example.com', 'https://booking-us.test.example.com']
  : [ownOrigin]

/**
 * Domains of the booking service, including preview and test ones. Requests from administrators'
 * scripts to these domains or their subdomains carry the login token.
 */
export const SERVICE_DOMAINS: readonly string[] = [
  'booking.example.com',
  'booking-us.example.com',
  'preview.example.com',
  'test.example.com',
]

/** An administrator's report whose code starts with this draws a floor plan layer. */
export const MAP_LAYER_MARKER = '//openlayers'

/** Servers whose host name begins with one of these labels have no separate CDN host. */
export const CDN_EXEMPT_LABELS: readonly string[] = ['self', 'booking', 'booking-us', 'preview']

/** The label inserted to get a server's CDN host: a.example.com becomes a.cdn.example.com. */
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
 * Street tiles for the map of buildings. The URL contains {x}, {y} and {z}, and {key} if the
 * service needs an API key. Without a URL, the map shows only land and sea.
 */
export const MAP_TILES = { address: '', key: '', attribution: '' }

/** The web socket URL for updates from automatic desk planning. */
export const PLANNING_ADDRESS = isProduction ? 'wss://planning.example.com' : ownOrigin
