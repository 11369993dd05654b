/** Told when a turn runs without the effort level that was asked for. */
export function effortNote(who: string, level: string, verb = 'doesn’t take'): string {
  const name = level.charAt(0).toUpperCase() + level.slice(1)
  return `${who} ${verb} ${name} effort, so it thinks as it usually does.`
}
