import type {
  Integration,
  ReportDefinition,
  Rule,
  RunnableLayer,
} from '../records/administratorScript'
import type { ChatHooks } from '../records/chatHooks'
import { rowsOf, withLists } from '../records/lists'
import { keptRead } from '../server/keptRead'
import { get, service } from '../server/transport'

const rules = keptRead(async () => {
  const path = 'Services/RulesWS.svc/GetEnabledRules'
  const list = await service<(Omit<Rule, 'code'> & { code?: string })[]>(path, { ruletypes: [] })
  return rowsOf(list).map((rule): Rule => ({
    ...withLists(rule, 'groups', 'services', 'locations', 'categories'),
    code: rule.code || 'exec(true);',
  }))
})

const reports = keptRead(async (reportId: number | string) => {
  const path = 'Services/ReportsWS.svc/GetReport'
  return (await service<Partial<ReportDefinition> | null>(path, { reportId })) ?? {}
})

const layers = keptRead(async () =>
  rowsOf(await service<RunnableLayer[]>('Services/LayersWS.svc/LoadRunnable')),
)

const chatHooks = keptRead(async (): Promise<ChatHooks> => {
  const { chats } = await get<ChatHooks>('webapi/chat/hooks')
  return { chats: rowsOf(chats).map((chat) => withLists(chat, 'triggers', 'forms')) }
})

// Each is cached for the session, and resolves to undefined on failure.
export const getRules = rules.readOrNothing
export const loadReport = reports.readOrNothing
export const getRunnableLayers = layers.readOrNothing

export async function loadRule(id: number | string) {
  const list = await rules.read()
  return list.find((rule) => String(rule.id) === String(id)) ?? null
}

export async function getChatHooks() {
  try {
    return await chatHooks.read()
  } catch {
    throw new Error('Failed to fetch chat hooks')
  }
}

export function loadIntegrationById(id: number | string) {
  const path = 'Services/IntegrationsWS.svc/GetIntegration'
  return service<Integration | null | undefined>(path, { id })
}
