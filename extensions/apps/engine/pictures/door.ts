import { type Door, perEngine } from '#packages/engine'

const state = perEngine((): { door?: Door } => ({}))

/** Keeps the door of the engine in hand, through which photographed screens read. */
export function keepDoor(door: Door) {
  state().door = door
}

/** Undefined before the door is built. */
export function doorOf(): Door | undefined {
  return state().door
}
