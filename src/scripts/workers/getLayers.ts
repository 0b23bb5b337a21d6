import { MAP_LAYER_MARKER } from '@/core/buildSettings'
import { getRunnableLayers, loadReport, loadRule } from '@/core/endpoints/rules'
import type {
  ReportDefinition,
  Rule,
  RunnableLayer,
  ScriptParameter,
} from '@/core/records/administratorScript'

/** The fields of a layer's row that a map uses. */
interface OnMap {
  layer_visible: boolean
  parameters?: ScriptParameter[]
}
export type LayerReport = Partial<ReportDefinition> & OnMap & { nodatamsg?: string }
export type LayerRule = Rule & OnMap
/** Carries its row's `guid` and `layertype`, since several rows may share a report or rule. */
export type MapLayer = (LayerReport | LayerRule) & Pick<RunnableLayer, 'guid' | 'layertype'>

const RULE = 2
const REPORT = 3

/** The reports whose code has a marker for one of the platforms, such as `//startup`. */
export async function getPlatformLayers(platforms: readonly string[]) {
  const sources = await loadSources(true)
  return sources.flatMap(({ report }) => {
    const code = report?.dataloadercode
    return code && platforms.some((word) => code.includes(`//${word}`)) ? [report] : []
  })
}

/** The reports and rules that draw on floor plans, in the administrators' order. */
export async function getMapLayers({ hideFindAColleague = false } = {}) {
  const sources = await loadSources(hideFindAColleague)
  return sources.flatMap(({ row, report, rule }): MapLayer[] => {
    const { guid, layertype, visible: layer_visible, parameters, nodatamsg } = row
    const own = { guid, layertype, layer_visible, parameters }
    if (report?.dataloadercode?.trim().startsWith(MAP_LAYER_MARKER)) {
      return [{ ...report, ...own, nodatamsg }]
    }
    return rule ? [{ ...rule, ...own }] : []
  })
}

interface Source {
  row: RunnableLayer
  report?: Partial<ReportDefinition>
  rule?: Rule | null
}

/** Loads each row's report or rule. A row that fails is skipped without failing the rest. */
async function loadSources(hideFindAColleague: boolean): Promise<Source[]> {
  const rows = await getRunnableLayers()
  if (!rows) throw new Error('The layers could not be read')
  const wanted = rows.filter(({ guid }) => !hideFindAColleague || guid !== 'find-a-colleague')
  const loaded = await Promise.allSettled(
    wanted.map(async (row): Promise<Source> => {
      if (row.layertype === REPORT) return { row, report: await loadReport(row.sourceid) }
      return { row, rule: row.layertype === RULE ? await loadRule(row.sourceid) : null }
    }),
  )
  return loaded.flatMap((source) => (source.status === 'fulfilled' ? [source.value] : []))
}
