import type { Door, Engine, Socket } from '#packages/engine'
import { notBuilt } from '../not-built.ts'

/** All that the window and phones reach of the Lab, below `/lab`. */
export function routes(door: Door, e: Engine, kit: { socket: Socket }) {
  notBuilt('the Lab’s routes', door, e, kit)
}
