import { present } from '#packages/contracts'
import { siteProxy } from '#packages/sandbox'
import { countReach, countRefused } from '../calls/counters.ts'
import { recordOf } from '../places/records.ts'
import { lab } from '../state/lab.ts'
import type { LaunchOptions } from '../types/bench.ts'
import { refusalLine } from './refusals.ts'
import { sitesOf } from './sites.ts'

/** The proxy through which a run reaches the sites of its experiment, also those added as it goes on. */
export function wayOut(pile: string, counted?: LaunchOptions['counted']) {
  // While a playground card is open, the place may get another name; its record stays where it is.
  const record = recordOf(pile)
  return siteProxy(
    present({
      sites: () => sitesOf(record),
      why: refusalLine,
      reached(site: string, bytes: number) {
        const run = counted?.()
        if (run) countReach(run, site, bytes)
      },
      refused(site: string) {
        const run = counted?.()
        if (run && countRefused(run, site)) run.line(refusalLine(site), true)
      },
      dial: lab().options.dial,
    }),
  )
}
