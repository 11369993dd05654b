import type { Bridge } from '#packages/ui'
import { notBuilt } from '../not-built.ts'

/** What the bridge itself has of its platform. */
export interface BridgeParts {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>
  /** Answers what stops it. */
  on(channel: string, hear: (...args: unknown[]) => void): () => void
  /** The path of a file that the person dropped. */
  pathOf(file: File): string
}

/** The object `tessary` of a window’s page. It runs in the page: nothing of Node is there. */
export function bridge(parts: BridgeParts): Bridge {
  return notBuilt('bridge', parts)
}
