import { NEW } from './places.ts'

const KEY = 'inbox.list'

/** The list that the person looked at last: there they go on after a message. */
export function lastList(): string {
  return sessionStorage.getItem(KEY) ?? NEW
}

export function rememberList(route: string) {
  sessionStorage.setItem(KEY, route)
}
