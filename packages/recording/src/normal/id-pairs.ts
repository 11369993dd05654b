import { notBuilt } from '../not-built.ts'
import type { PairsJson } from '../types/index.ts'

/** Which id of this run stands for which of the recording. */
export class IdPairs {
  get size(): number {
    return notBuilt('IdPairs.size')
  }

  /** `now` has its ids whole. Answers whether anything new was paired. */
  pair(now: unknown, recorded: unknown): boolean {
    return notBuilt('IdPairs.pair', now, recorded)
  }

  /** A recorded text, naming this run’s ids. */
  echo(text: string): string {
    return notBuilt('IdPairs.echo', text)
  }

  /** Takes in another process’s pairs; the later ones win. */
  merge(pairs: Partial<PairsJson>): void {
    notBuilt('IdPairs.merge', pairs)
  }

  toJSON(): PairsJson {
    return notBuilt('IdPairs.toJSON')
  }
}
