import type { ChatHooks } from '@/core/records/chatHooks'
import type {
  Integration,
  ReportDefinition,
  Rule,
  RunnableLayer,
} from '@/core/records/administratorScript'
import type { Endpoints } from '../endpoint'

/** What administrators wrote to shape the client; this organisation has not written anything yet. */
const rules: Rule[] = []
const layers: RunnableLayer[] = []
const reports: ReportDefinition[] = []
const integrations: Integration[] = []
const chatHooks: ChatHooks = { chats: [] }

export const scriptEndpoints: Endpoints = {
  'Services/RulesWS.svc/GetEnabledRules': ({ body }) => {
    const kinds = body.numbers('ruletypes')
    return rules.filter(({ ruletype }) => !kinds.length || kinds.includes(ruletype))
  },
  'Services/LayersWS.svc/LoadRunnable': () => layers,
  'Services/ReportsWS.svc/GetReport': ({ body }) =>
    reports.find(({ guid }) => guid === body.text('reportId')) ?? null,
  'Services/IntegrationsWS.svc/GetIntegration': ({ body }) =>
    integrations.find(({ id }) => id === body.number('id')) ?? null,
  'GET webapi/chat/hooks': () => chatHooks,
}
