import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { HIDDEN_THEME_ID } from '@/core/codes'
import { keptValue } from '@/core/caches/keptValue'
import { GetLookAndFeel } from '@/core/endpoints/settings'
import type { Theme } from '@/core/records/lookAndFeel'
import { onOtherPerson } from '@/session/onOtherPerson'
import { useGuiStore } from '@/ui/guiStore'
import { isLightColour } from './isLightColour'
import { useUserProfileStore } from './userProfileStore'

/** The organisation's colours, logo and banner. */
export const useThemeStore = defineStore('theme', () => {
  const lookAndFeel = keptValue(GetLookAndFeel)
  /** The person's theme. */
  const currentTheme = shallowRef<Theme | null>(null)
  /** The theme on screen, which may only be a preview. */
  const activeTheme = shallowRef<Theme | null>(null)
  const dark = matchMedia('(prefers-color-scheme: dark)')
  const prefersDark = shallowRef(dark.matches)
  dark.addEventListener('change', () => (prefersDark.value = dark.matches))
  let variables: Record<string, string> = {}

  onOtherPerson(() => {
    lookAndFeel.forget()
    currentTheme.value = null
    activeTheme.value = null
    publish({})
    document.documentElement.style.colorScheme = ''
  })

  /** Without a theme, the page follows the device. */
  const isCurrentThemePrimaryBackgroundColorLight = computed(() => {
    const theme = activeTheme.value ?? currentTheme.value
    return theme ? isLightColour(theme.colors.primarybackgroundcolor) : !prefersDark.value
  })

  function getThemes() {
    const themes = lookAndFeel.value.value?.themes ?? []
    return themes.filter(({ id, enabled }) => enabled && id !== HIDDEN_THEME_ID)
  }

  /** Applies the user's chosen theme, else the one that the organisation recommends. */
  async function initTheme(preferences?: Promise<unknown>) {
    await Promise.all([lookAndFeel.read(), preferences])
    // Somebody else has signed in meanwhile.
    if (!lookAndFeel.value.value) return
    const { recommendedthemeid } = lookAndFeel.value.value
    const { profile, KEYS } = useUserProfileStore()
    const themes = getThemes()
    const chosen = profile.getValue(KEYS.mobileTheme)
    const theme =
      themes.find(({ id }) => id === chosen) ??
      themes.find(({ id }) => id === recommendedthemeid) ??
      themes[0]
    if (!theme) {
      console.error('some error occur')
      return
    }
    if (chosen !== theme.id) profile.setKey(KEYS.mobileTheme, theme.id).catch(console.error)
    await setThemeById(theme.id)
    currentTheme.value = theme
  }

  /** Applies a theme without saving it. An id that isn't offered changes no colour. */
  async function setThemeById(id: string) {
    const theme = getThemes().find((theme) => theme.id === id) ?? null
    activeTheme.value = theme
    if (!theme) return
    const { colors } = theme
    const isLight = isLightColour(colors.primarybackgroundcolor)
    const { dangerbuttontextcolor } = colors
    const isLostOnPage = dangerbuttontextcolor && isLightColour(dangerbuttontextcolor) === isLight
    publish({
      ...colors,
      // With a filled danger button, its text colour would vanish on the page: use its fill colour.
      ...(isLostOnPage && { danger: 'var(--dangerbuttoncolor)' }),
      inputinactive: `${colors.primarybuttoncolor}4D`,
      inputhover: `${colors.primarybuttoncolor}80`,
      primarybackgroundlabelstroke: `${colors.primarybackgroundlabelcolor}1F`,
      buttonhover: '#A9AEBB1A',
      'custom-banner-url': `url(${JSON.stringify(getCustomBannerUrl() ?? '')})`,
    })
    document.documentElement.style.colorScheme = isLight ? 'light' : 'dark'
  }

  function publish(wanted: Record<string, string>) {
    // Remove the previous theme's variables that the new one doesn't set.
    for (const name of Object.keys(variables)) {
      if (!(name in wanted)) document.documentElement.style.removeProperty(`--${name}`)
    }
    for (const [name, value] of Object.entries(wanted)) addCustomVariable(name, value)
    variables = wanted
  }

  async function addCustomVariable(name: string, value: string) {
    useGuiStore().addCustomVariable(name, value)
  }

  function getCustomBannerUrl() {
    return lookAndFeel.value.value?.custombannerurl
  }

  return {
    currentTheme,
    isCurrentThemePrimaryBackgroundColorLight,
    initTheme,
    setThemeById,
    getThemes,
    getCustomLogoUrl: () => lookAndFeel.value.value?.customlogourl,
    getCustomBannerUrl,
    addCustomVariable,
  }
})
