import type { RuleType } from '../codes'

/** A rule that administrators wrote; its code decides whether an action may go on. */
export interface Rule {
  id: number
  name: string
  code: string
  message?: string
  optional?: boolean
  ruletype: RuleType
  /** User groups that are exempt from the rule. */
  groups?: number[]
  services?: number[]
  locations?: number[]
  categories?: number[]
  enabled?: boolean
  execorder?: number
  languageid?: string
}

export interface ScriptParameter {
  id: string
  /** A script expression. */
  defaultvalue: string
}

/** A map layer whose content a rule or a report decides. */
export interface RunnableLayer {
  guid: string
  name?: string
  /** 2: a rule, 3: a report. */
  layertype: number
  /** The id of that rule or report. */
  sourceid: number | string
  visible: boolean
  enabled?: boolean
  platforms?: number[]
  parameters?: ScriptParameter[]
  nodatamsg?: string
}

export interface ReportDefinition {
  guid: string
  name: string
  execorder?: number
  /** Script text. */
  dataloadercode?: string
  sections?: { sourcecode: string }[]
  parameters?: ScriptParameter[]
}

export interface Integration {
  id: number
  guid?: string
  content?: string
  data?: { fields?: unknown[] }[]
}
