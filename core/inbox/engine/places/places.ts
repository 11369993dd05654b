import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** "slack:acme:#web"; with `every`, for all accounts: "slack:#web". */
export function placeId(_item: InboxItem, _options?: { every?: boolean }): string {
  return notHereYet('placeId')
}

export function placeOf(_id: string): { service: string; account?: string; place: string } {
  return notHereYet('placeOf')
}

/** An item’s place as Sources names it: "#web", "dm", "owner/repo". */
export function sourcePlace(_item: InboxItem): string {
  return notHereYet('sourcePlace')
}

export function knownPlaces(): string[] {
  return notHereYet('knownPlaces')
}

/** Whether the Inbox reads a place. */
export function isOn(_id: string): boolean {
  return notHereYet('isOn')
}

export function setPlace(_id: string, _on: boolean): void {
  notHereYet('setPlace')
}

/** Whether a look keeps an item: its place is on, or it names the person. */
export function keeps(_item: InboxItem): boolean {
  return notHereYet('keeps')
}

/** Whether an item belongs to a place; `first`: of the service’s first account, which also takes what names none. */
export function inPlace(_item: InboxItem, _id: string, _first: boolean): boolean {
  return notHereYet('inPlace')
}

/** What the last look found connected. */
export function noteConnected(_services: string[]): void {
  notHereYet('noteConnected')
}

export function noteAccounts(_service: string, _accounts: (string | undefined)[]): void {
  notHereYet('noteAccounts')
}
