export interface ServerMenu {
  mainMenu: { menu: string; items: { id: number | string; menu: string }[] }[]
}
