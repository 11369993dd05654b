import { upperFirst } from '#packages/contracts'

/** Told when a turn runs without the effort level that was asked for. */
export function effortNote(who: string, level: string, verb = 'doesn’t take'): string {
  return `${who} ${verb} ${upperFirst(level)} effort, so it thinks as it usually does.`
}
