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

const latest = perEngine(() => new Map<string, { rules: RobotsRules; at: number }>())

/** What a page’s site asks of robots, as it said within the last day. Throws for a site of this computer. */
export async function rulesFor(
  { host, protocol }: URL,
  signal?: AbortSignal,
): Promise<RobotsRules> {
  const before = latest().get(host)
  if (before && lab().now() - before.at < DAY) return before.rules
  await turnAt(host, signal)
  const rules = await readRules(`${protocol}//${host}/robots.txt`)
  latest().set(host, { rules, at: lab().now() })
  return rules
}

/** The run’s stop doesn’t end it: the next run would find the site closed. */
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
