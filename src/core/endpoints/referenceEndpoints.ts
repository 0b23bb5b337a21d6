/*
 * Builds the reads of an organisation's reference data on top of one client's `service` and `get`.
 * Each list has its own `keptRead`, made when the factory runs, and `loadRule` searches the kept
 * rules instead of asking for a single one. `loadIntegrationById` is not kept and asks on each
 * call. The functions that forget what was read are returned beside `endpoints`, not inside it.
 */
import { TAG_ICONS } from '../iconNames'
import { keptRead } from '../server/keptRead'
import type {
  Integration,
  ReportDefinition,
  Rule,
  RunnableLayer,
} from '../records/administratorScript'
import type { ChatHooks } from '../records/chatHooks'
import type { ResourceType } from '../records/resourceType'
import type { Service } from '../records/service'
import type { Tag } from '../records/tag'
import type { Client } from '../server/transport'

/** Lists of the organisation that are read once a session. */
export function createReferenceEndpoints({ service, get }: Client) {
  const tags = keptRead(async () => {
    const list = await service<Tag[]>('Services/LocationsWS.svc/GetAllTags')
    // A tag whose `tagid` is not in `TAG_ICONS` gets an undefined `icon`, even if the server sent
    // one, because the key comes after the spread.
    return list.map((tag) => ({ ...tag, icon: TAG_ICONS[tag.tagid] }))
  })
  const services = keptRead(() => service<Service[]>('Services/ServicesWS.svc/GetAllServices'))
  const resourceTypes = keptRead(() =>
    service<ResourceType[]>('Services/LocationsWS.svc/GetResourceTypes'),
  )
  const rules = keptRead(async () => {
    const path = 'Services/RulesWS.svc/GetEnabledRules'
    const list = await service<(Omit<Rule, 'code'> & { code?: string })[]>(path, { ruletypes: [] })
    // `||` also replaces an empty `code`, so a rule without a script runs `exec(true);`.
    return list.map((rule): Rule => ({ ...rule, code: rule.code || 'exec(true);' }))
  })
  const reports = keptRead(async (reportId: number | string) => {
    const path = 'Services/ReportsWS.svc/GetReport'
    return (await service<Partial<ReportDefinition> | null>(path, { reportId })) ?? {}
  })
  const layers = keptRead(() => service<RunnableLayer[]>('Services/LayersWS.svc/LoadRunnable'))
  const chatHooks = keptRead(() => get<ChatHooks>('webapi/chat/hooks'))

  async function loadRule(id: number | string) {
    const list = await rules.read()
    // Compared as texts, so 12 finds a rule with id '12'; an unknown id gives null.
    return list.find((rule) => String(rule.id) === String(id)) ?? null
  }

  async function getChatHooks() {
    try {
      return await chatHooks.read()
    } catch {
      throw new Error('Failed to fetch chat hooks')
    }
  }

  function loadIntegrationById(id: number | string) {
    const path = 'Services/IntegrationsWS.svc/GetIntegration'
    return service<Integration | null | undefined>(path, { id })
  }

  return {
    endpoints: {
      getTags: async () => (await tags.readOrNothing()) ?? null,
      getServices: services.readOrNothing,
      getResourceTypes: resourceTypes.readOrNothing,
      getRules: rules.readOrNothing,
      loadRule,
      loadReport: reports.readOrNothing,
      getRunnableLayers: layers.readOrNothing,
      getChatHooks,
      loadIntegrationById,
    },
    forgetTags: tags.forget,
    resetCache() {
      // A new kept read has to be added here too, or `resetCache` leaves it as it was.
      for (const read of [tags, services, resourceTypes, rules, reports, layers, chatHooks]) {
        read.forget()
      }
    },
  }
}
