/** People and groups whom somebody has picked, by their ids. */
export interface ChosenColleagues {
  users: number[]
  groups: number[]
}
