import { notBuilt } from '../engine/state/not-built.ts'
import type { CatalogueTool, System, WaysHere } from '../engine/types/catalogue.ts'
import type { OwnWay } from '../engine/types/shelf.ts'

export interface WaysOptions {
  system: System
  /** As Node names it. */
  arch: string
  /** The ways whose programs are on this computer. */
  present: string[]
  own?: OwnWay
  /** Whether commands may run here; on Windows only links do. */
  runs?: boolean
}

/** The ways that can install a tool on this computer, the person’s own first. */
export function waysHere(tool: CatalogueTool, options: WaysOptions): WaysHere {
  return notBuilt('waysHere', tool, options)
}

/** A command as one types it. */
export function commandWords(argv: string[]): string {
  return notBuilt('commandWords', argv)
}
