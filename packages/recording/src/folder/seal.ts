import { notBuilt } from '../not-built.ts'
import type { FlowSeal, SealCheck } from '../types/index.ts'

/** The seal as the folder is now. */
export function sealOf(dir: string): FlowSeal {
  return notBuilt('sealOf', dir)
}

/** Writes it into `flow.json`. Whoever adds a file to a flow seals it again. */
export function seal(dir: string): FlowSeal {
  return notBuilt('seal', dir)
}

export function verify(dir: string): SealCheck {
  return notBuilt('verify', dir)
}
