import { canHide } from '../play/session/hidden-limit.ts'

/** Types lines on a database’s card, unseen, and gives what each printed. */
export type RunLines = (lines: string[]) => Promise<string[][]>

/**
 * Whether a line can be typed. Names in it are whatever somebody’s database holds: a control letter
 * among them would press a key, and could have the program run a command.
 */
export function canBeTyped(line: string): boolean {
  return canHide(line) && !/\p{Cc}/u.test(line)
}

/** Types those lines that can be; undefined stands for the others. */
export async function typeEach(run: RunLines, lines: string[]): Promise<(string[] | undefined)[]> {
  const printed = await run(lines.filter(canBeTyped))
  return lines.map((line) => (canBeTyped(line) ? printed.shift() : undefined))
}
