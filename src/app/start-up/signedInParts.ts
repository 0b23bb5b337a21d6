/**
 * What everybody needs who has signed in, as one bundle: apart, these would share two dozen small
 * ones, which take a phone half a second longer.
 */

import { outlines } from 'virtual:everyday-icons'
import { addOutlines } from '@/ui/icons/iconOutline'

addOutlines(outlines)

export { default as AgendaPage } from '@/agenda/AgendaPage.vue'
export { default as AuthenticatedLayout } from '../AuthenticatedLayout.vue'
export * from './signedInServices'
export { pageFiles, pageGuards } from '../routes/pageFiles'
