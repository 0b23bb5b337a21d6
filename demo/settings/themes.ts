/*
 * Defines the colour themes that clients can choose from, and names the recommended one. One full
 * palette is the base, and the others spread it and replace what differs. The list pairs each
 * palette with an id and a name, and settings.ts sends it along with the recommended id.
 */
import { HIDDEN_THEME_ID } from '@/core/codes'

/**
 * The base of the other palettes, so it has to hold every key. A colour added here appears in
 * `paper` and `dark` too, until they set their own.
 */
const light = {
  primarybackgroundcolor: '#FFFFFF',
  primarybackgroundtitlecolor: '#17212E',
  primarybackgroundlabelcolor: '#465264',
  primarybackgroundhintcolor: '#5F6B7C',
  primarybackgroundoffcolor: '#E3E8ED',
  secondarybackgroundcolor: '#F2F5F7',
  secondarybackgroundtitlecolor: '#17212E',
  secondarybackgroundlabelcolor: '#465264',
  secondarybackgroundhintcolor: '#5F6B7C',
  primarybuttoncolor: '#0A666B',
  primarybuttontextcolor: '#FFFFFF',
  primarybuttonstrokecolor: '#0A666B',
  secondarybuttoncolor: '#FFFFFF',
  secondarybuttontextcolor: '#0A666B',
  secondarybuttonstrokecolor: '#B7CFD1',
  tertiarybuttoncolor: '#F2F5F7',
  tertiarybuttontextcolor: '#0A666B',
  dangerbuttoncolor: '#FFFFFF',
  dangerbuttontextcolor: '#B42318',
  highlightcolor: '#FFBB56',
  highlighttextcolor: '#323642',
}

/** Warm paper and plum. */
const paper = {
  ...light,
  primarybackgroundcolor: '#FFFDF9',
  primarybackgroundtitlecolor: '#2B1F2A',
  primarybackgroundlabelcolor: '#574A55',
  primarybackgroundhintcolor: '#6E616B',
  primarybackgroundoffcolor: '#EBE3DA',
  secondarybackgroundcolor: '#F7F1E9',
  secondarybackgroundtitlecolor: '#2B1F2A',
  secondarybackgroundlabelcolor: '#574A55',
  secondarybackgroundhintcolor: '#6A5D67',
  primarybuttoncolor: '#7A2E5D',
  primarybuttonstrokecolor: '#7A2E5D',
  secondarybuttoncolor: '#FFFDF9',
  secondarybuttontextcolor: '#7A2E5D',
  secondarybuttonstrokecolor: '#D8BFCE',
  tertiarybuttoncolor: '#F7F1E9',
  tertiarybuttontextcolor: '#7A2E5D',
  dangerbuttoncolor: '#FFFDF9',
}

/**
 * Replaces everything but the two highlight colours, which stay as in `light`.
 */
const dark = {
  ...light,
  primarybackgroundcolor: '#12171E',
  primarybackgroundtitlecolor: '#F2F5F8',
  primarybackgroundlabelcolor: '#B9C3CF',
  primarybackgroundhintcolor: '#95A1B0',
  primarybackgroundoffcolor: '#2A333E',
  secondarybackgroundcolor: '#1C242E',
  secondarybackgroundtitlecolor: '#F2F5F8',
  secondarybackgroundlabelcolor: '#B9C3CF',
  secondarybackgroundhintcolor: '#95A1B0',
  primarybuttoncolor: '#5CC8CC',
  primarybuttontextcolor: '#06282A',
  primarybuttonstrokecolor: '#5CC8CC',
  secondarybuttoncolor: '#1C242E',
  secondarybuttontextcolor: '#5CC8CC',
  secondarybuttonstrokecolor: '#3A5557',
  tertiarybuttoncolor: '#1C242E',
  tertiarybuttontextcolor: '#5CC8CC',
  dangerbuttoncolor: '#12171E',
  dangerbuttontextcolor: '#FF9488',
}

/**
 * Used for the first theme and for the exported recommendation, so that the two can't drift apart.
 */
const recommended = '0f6a5c1e-3d5b-4d0e-9f6a-2a7c1b8e4d10'

/** The organisation's colours, and a theme that is never offered. */
export const themes = [
  { id: recommended, name: 'Harbour', enabled: true, colors: light },
  { id: '5b2e8d47-91c3-4f7a-8e60-c4d9a1f30b22', name: 'Paper', enabled: true, colors: paper },
  { id: 'a4c7f012-6e8b-4b59-b3d1-7f5e0c9a8d34', name: 'Night', enabled: true, colors: dark },
  { id: HIDDEN_THEME_ID, name: 'Room panels', enabled: true, colors: dark },
]

/**
 * Has to be the id of an entry in `themes`, or clients would be pointed to a theme that the list
 * lacks.
 */
export const recommendedthemeid = recommended
