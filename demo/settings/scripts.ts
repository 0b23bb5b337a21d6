/*
 * Answers the client's requests for rules, layers, reports, integrations and chat hooks. The
 * handlers are listed by request path and only read. Rules are worked out anew for each request,
 * since they depend on the organisation's places; the rest comes from constants that all
 * organisations share. Looking up a single report or integration that doesn't exist yields null.
 */
import type { ChatHooks } from '@/core/records/chatHooks'
import type { Integration } from '@/core/records/administratorScript'
import type { Endpoints } from '../endpoint'
import { layers, reports } from './layers'
import { listRules } from './rules'

/**
 * Empty, so `GetIntegration` answers null whatever id is asked for.
 */
const integrations: Integration[] = []
/**
 * The newcomer script in `layers.ts` launches 'find-a-desk' by this id, so rename both together.
 * The numbers in `forms` are form ids from `forms.ts`: 2 is for meeting rooms and 5 for private
 * rooms.
 */
const chatHooks: ChatHooks = {
  chats: [
    { chatid: 'find-a-desk', triggers: ['plus-menu'], forms: [] },
    // Also offered in the place search of these booking forms.
    { chatid: 'find-a-room', triggers: ['plus-menu'], forms: [2, 5] },
    { chatid: 'change-a-booking', triggers: ['plus-menu'], forms: [] },
    // No trigger: it opens only when something links to it.
    { chatid: 'feedback', triggers: [], forms: [] },
  ],
}

export const scriptEndpoints: Endpoints = {
  'Services/RulesWS.svc/GetEnabledRules': ({ body, organisation }) => {
    // An empty list of kinds means no restriction, so every rule is returned.
    const kinds = body.numbers('ruletypes')
    // Filtering comes after `listRules`, so ids and `execorder` still reflect the full list and
    // are the same whichever kinds were asked for.
    return listRules(organisation.places).filter(
      ({ ruletype }) => !kinds.length || kinds.includes(ruletype),
    )
  },
  'Services/LayersWS.svc/LoadRunnable': () => layers,
  'Services/ReportsWS.svc/GetReport': ({ body }) =>
    reports.find(({ guid }) => guid === body.text('reportId')) ?? null,
  'Services/IntegrationsWS.svc/GetIntegration': ({ body }) =>
    integrations.find(({ id }) => id === body.number('id')) ?? null,
  'GET webapi/chat/hooks': () => chatHooks,
}
