import { present } from '#packages/contracts'
import { siteProxy } from '#packages/sandbox'
import { countReach, countRefused } from '../calls/counters.ts'
import { recordOf } from '../places/records.ts'
import { lab } from '../state/lab.ts'
import type { LaunchOptions } from '../types/bench.ts'
import { ollamaGate } from './ollama-gate.ts'
import { refusalLine } from './refusals.ts'
import { sitesOf } from './sites.ts'

/** All that a run reaches outside: Ollama’s models, and the sites of its experiment. */
export async function wayOut(pile: string, counted?: LaunchOptions['counted']) {
  const gate = await ollamaGate()
  try {
    const proxy = await proxyFor(pile, counted)
    return {
      port: proxy.port,
      hosts: [`localhost:${gate.port}`, proxy.host],
      env: { ...proxy.env, OLLAMA_HOST: `127.0.0.1:${gate.port}` },
      close: async () => void (await Promise.all([gate.close(), proxy.close()])),
    }
  } catch (error) {
    await gate.close()
    throw error
  }
}

/** The proxy to the sites, also to those added as the run goes on. */
function proxyFor(pile: string, counted?: LaunchOptions['counted']) {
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
