import type { ReaderItem, ReaderPage } from '../types/connect.ts'

const PACE_MS = 1_000

/**
 * What a reader’s look gives: all that came after `since`, from pages that begin with the newest.
 * The next look begins after the newest item of this one, so a page that fails fails it whole.
 */
export async function readSince(
  since: number,
  page: (from: string | null) => Promise<ReaderPage>,
  { sleep, pace = PACE_MS }: { sleep(ms: number): Promise<void>; pace?: number },
): Promise<ReaderItem[]> {
  const found: ReaderItem[] = []
  let from: string | null = null
  for (;;) {
    const { items, next, oldest }: ReaderPage = await page(from)
    found.push(...items.filter(({ at }) => at > since))
    const reached = oldest ?? Math.min(...items.map(({ at }) => at))
    // A service that doesn’t know its own mark gives the same page for ever.
    if (next === null || next === from || reached <= since) return found
    from = next
    await sleep(pace)
  }
}
