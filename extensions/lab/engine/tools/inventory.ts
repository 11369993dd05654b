import { notBuilt } from '../state/not-built.ts'
import type { Inventory } from '../types/catalogue.ts'

/** Which tools this computer has, and how they came. One taking goes at a time. */
export async function inventory(again = false): Promise<Inventory> {
  return notBuilt('inventory', again)
}

/** As it is after a change: waits for a going taking, then takes it anew. */
export async function freshInventory(): Promise<Inventory> {
  return notBuilt('freshInventory')
}

/** The latest, from before the start too. Never takes one. */
export function inventoryNow(): Inventory | undefined {
  return notBuilt('inventoryNow')
}

/** While a tool installs, the inventory doesn’t add it to Tools by itself. */
export function holdFromFill(id: string, on: boolean) {
  return notBuilt('holdFromFill', id, on)
}

/** What the person is told of the tools that were added by themselves. */
export function foundNote(): string | undefined {
  return notBuilt('foundNote')
}

/** Whether there was one to be seen. */
export function noteSeen(): boolean {
  return notBuilt('noteSeen')
}
