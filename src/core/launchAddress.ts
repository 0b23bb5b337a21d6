/**
 * The address the application was started with. The router rewrites the page's address as soon as
 * it is created, so boot imports this module first.
 */
export const launchAddress = {
  /** The route, without "#"; a bare "/" names no page. */
  route: location.hash.replace(/^#/, ''),
  query: location.search,
}
