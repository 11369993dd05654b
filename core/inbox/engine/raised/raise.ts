import type { InboxHook } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'

/** Answers the item’s id. Throws 400. */
export function raise(_item: Parameters<InboxHook['raise']>[0]): string {
  return notHereYet('raise')
}

export function clear(_app: string, _key: string): void {
  notHereYet('clear')
}
