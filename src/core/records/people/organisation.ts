/**
 * An organisation's numeric id together with its name, both required.
 */
export interface Organisation {
  id: number
  name: string
}
