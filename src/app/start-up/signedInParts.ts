/**
 * The code that every signed-in user needs, as one bundle. Imported separately, these modules would
 * share two dozen small chunks, which take a phone half a second longer to load.
 */

import { outlines } from 'virtual:everyday-icons'
import { addOutlines } from '@/ui/icons/iconOutline'

addOutlines(outlines)

export { default as AgendaPage } from '@/agenda/AgendaPage.vue'
export { default as AuthenticatedLayout } from '../AuthenticatedLayout.vue'
export * from './signedInServices'
export { pageFiles, pageGuards } from '../routes/pageFiles'
