/** Width classes of the application element, narrowest first. */
export const WINDOW_WIDTH = { MOBILE: 0, TABLET: 1, SMALL_LAPTOP: 2, LAPTOP: 3, WIDE: 4 } as const
export type WindowWidth = (typeof WINDOW_WIDTH)[keyof typeof WINDOW_WIDTH]

export const WINDOW_HEIGHT = { SHORT: 0, MEDIUM: 1, TALL: 2 } as const
export type WindowHeight = (typeof WINDOW_HEIGHT)[keyof typeof WINDOW_HEIGHT]
