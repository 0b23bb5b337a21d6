/**
 * Describes the selectable colour themes, with an optional recommended theme, logo and banner.
 */
export interface Theme {
  id: string
  name: string
  enabled: boolean
  /** "#RRGGBB" by colour role. */
  colors: Record<string, string>
}

export interface LookAndFeel {
  themes: Theme[]
  recommendedthemeid?: string
  customlogourl?: string
  custombannerurl?: string
}
