import { TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideFetch, readText } from '#packages/os'
import { lab } from '../state/lab.ts'
import { labFetch } from '../state/lab-fetch.ts'
import { UA } from './bot.ts'
import { type RobotsRules, robotsRules } from './robots.ts'
import { turnAt } from './site-turns.ts'

/** As robots.txt files may name us, in small letters. */
const BOT = 'thetessarylab'

const DAY = 86_400_000
const WAIT_MS = 20_000
const MOST_BYTES = 5_000_000

const latest = perEngine(() => new Map<string, { rules: Promise<RobotsRules>; at: number }>())

/**
 * What a page’s site asks of robots, as it said within the last day. Throws for a site of this computer.
 * All who ask at once wait for one reading, so no run’s stop ends it.
 */
export function rulesFor({ host, protocol }: URL): Promise<RobotsRules> {
  const sites = latest()
  const before = sites.get(host)
  if (before && lab().now() - before.at < DAY) return before.rules
  const rules = turnAt(host).then(() => readRules(`${protocol}//${host}/robots.txt`))
  sites.set(host, { rules, at: lab().now() })
  rules.catch(() => sites.delete(host))
  return rules
}

async function readRules(address: string): Promise<RobotsRules> {
  try {
    const answer = await outsideFetch(labFetch())(address, {
      headers: { 'user-agent': UA },
      signal: AbortSignal.timeout(WAIT_MS),
    })
    if (answer.ok) return robotsRules(await readText(answer, MOST_BYTES), BOT)
    await answer.body?.cancel()
    return answer.status >= 400 && answer.status < 500 ? [] : 'none'
  } catch (error) {
    if (error instanceof TessaryError && error.status === 403) throw error
    return 'none'
  }
}
