import type { HandCommand } from '../../types/turns.ts'
import { packagesLine } from './said-commands.ts'

/** They change how Python starts, which the bench settles itself. */
const DROPPED = ['-u', '-B']

/** What `python` was asked for, by its arguments. */
export function commandOf(args: readonly string[]): HandCommand {
  const start = args.findIndex((arg) => !DROPPED.includes(arg))
  const [first, ...rest] = start < 0 ? [] : args.slice(start)
  const [next] = rest
  if (first === undefined) {
    return refused('Lab’s python runs a file or -c code; it has no prompt here.')
  }
  if (first === '--version' || first === '-V') return { say: 'Python 3.12 (Lab’s bench)', exit: 0 }
  if (first === '-c') {
    return next === undefined ? refused('python -c needs its code.') : { code: next }
  }
  if (first === '-m') {
    if (next === 'pip') return refused(packagesLine(next))
    return refused(`Lab’s python runs files: write one that imports ${next ?? 'it'}, and run that.`)
  }
  if (first.startsWith('-')) {
    return refused(`Lab’s python doesn’t take ${first}; run a file, or -c code.`)
  }
  return { file: first, args: rest }
}

function refused(say: string): HandCommand {
  return { say, exit: 2 }
}
