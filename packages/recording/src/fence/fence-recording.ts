import { count, isRecord, parseJson } from '#packages/contracts'
import { CALLS } from '../folder/entries.ts'
import { readCalls } from '../folder/flow-files.ts'
import { wordsBack } from '../normal/give-back.ts'
import type { AllowedAccounts, NormaliseOptions, RecordedCall } from '../types/index.ts'
import { isSame, ORG } from './accounts.ts'
import { fenceAsks } from './fence-asks.ts'
import { FenceRefused } from './fence-refused.ts'
import { filterGhRead, filterGogList } from './filters.ts'
import { readIn } from './gh/read.ts'
import { routeOf } from './gh/route.ts'
import { isGogList } from './gog.ts'
import { isRefusal } from './refusal.ts'
import { programName, refusedProgram } from './refused-program.ts'

const MOST_SHOWN = 3

/** One for all calls, since paths are looked up once for each. */
const OPTIONS: NormaliseOptions = {}

type ProgramCall = Extract<RecordedCall, { seam: 'exec' | 'spawn' }>

/** Where a recording’s programs went outside the fence, a line each. */
export function fenceRecording(
  dir: string,
  accounts: AllowedAccounts,
  calls: RecordedCall[] = readCalls(dir),
): string[] {
  return calls.flatMap((call) => {
    if (call.seam !== 'exec' && call.seam !== 'spawn') return []
    const program = call.request.cmd || call.who
    return outsideIn(dir, program, call, accounts).map(
      (why) => `${CALLS} · exchange ${call.n} (${program}): ${why}`,
    )
  })
}

/** Throws a `FenceRefused` for the lines of `fenceRecording`, if there are any. */
export function refuseOutside(lines: string[]): void {
  if (lines.length === 0) return
  const more = lines.length - MOST_SHOWN
  const first = lines.slice(0, MOST_SHOWN).join('; ')
  throw new FenceRefused(
    `This recording reaches outside the flow’s fence, and won’t play: ${first}${more > 0 ? ` (and ${more} more)` : ''}`,
  )
}

function outsideIn(
  dir: string,
  command: string,
  { request, answer }: ProgramCall,
  accounts: AllowedAccounts,
): string[] {
  const args = request.args.map(String)
  const why = refusedProgram(command, args, accounts)
  if (why !== undefined) {
    const err = wordsBack(dir, { text: answer.err, file: answer.errFile }, OPTIONS)
    return isRefusal({ code: answer.code, err }) ? [] : [`${why}, and the world answered it`]
  }
  const program = programName(command)
  // What other programs printed may be long, and nobody asks for it.
  if (program !== 'gog' && program !== 'gh') return []
  const out = wordsBack(dir, { text: answer.out, file: answer.outFile }, OPTIONS)
  const isDone = answer.code === 0
  if (program === 'gh') return outsideGh(args, out, isDone, accounts)
  if (!isDone || !isGogList(args) || filterGogList(out, accounts) === out) return []
  return [`gog auth list names accounts outside the fence (only ${accounts.gog})`]
}

function outsideGh(
  args: string[],
  out: string,
  isDone: boolean,
  accounts: AllowedAccounts,
): string[] {
  const lines: string[] = []
  if (fenceAsks('gh', args, accounts).some((arg, at) => arg !== args[at])) {
    lines.push(`a gh search that didn’t stay in ${ORG}`)
  }
  const dropped = filterGhRead(args, out)?.dropped ?? 0
  if (dropped > 0) {
    lines.push(`gh’s answer holds ${count(dropped, 'item')} of another owner’s, outside ${ORG}`)
  }
  if (dropped < 0 && isDone) {
    lines.push(`gh’s answer holds what the fence can’t read, outside ${ORG}`)
  }
  if (isDone && asksUser(args) && !isSame(loginIn(out), accounts.gh)) {
    lines.push(`gh api user answered another login than ${accounts.gh}`)
  }
  return lines
}

function asksUser(args: string[]): boolean {
  const path = readIn(args)?.path
  return path !== undefined && routeOf(path)?.join('/') === 'user'
}

function loginIn(out: string): unknown {
  if (!out.trim().startsWith('{')) return out
  const user = parseJson(out)
  return isRecord(user) ? user.login : undefined
}
