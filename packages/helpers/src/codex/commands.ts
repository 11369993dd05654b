import type { HelperStep } from '../types.ts'

const TESTS =
  /\b(npm (run )?test|pnpm test|yarn test|node --test|pytest|cargo test|go test|vitest|jest)\b/
const READS = /^(cat|head|tail|ls|find|rg|grep|sed -n|wc|tree|pwd|stat|file)\b/
const GIT_READS = /^git (status|diff|log|show)\b/

/** A command in words. */
export function commandStep(command: string): Pick<HelperStep, 'text' | 'sort'> {
  if (TESTS.test(command)) return { text: 'Ran the tests', sort: 'run' }
  if (READS.test(command)) return { text: 'Read the project', sort: 'read' }
  if (GIT_READS.test(command)) return { text: 'Looked at what git has', sort: 'read' }
  return { text: 'Ran a command', sort: 'run' }
}

/** The system’s own: any other program of that name may do more than it is told to. */
const SHELL =
  /^(\/(usr\/|usr\/local\/|opt\/homebrew\/)?bin\/|C:\\(Windows|Program Files)\\([\w .]*\w\\)*)?((ba|da|k|z)?sh|fish|pwsh|powershell)(\.exe)?$/
const SCRIPT = /^(-l -c|-l?c|(-NoProfile )?-Command)$/
/** A quoted piece, an escaped letter, plain letters, or the blanks between two words. */
const PIECE = /'([^']*)'|"([^"\\]*(?:\\.[^"\\]*)*)"|\\(.)|([^\s'"\\]+)|\s+/gsy

/**
 * What a person would call the command: `/bin/bash -lc 'npm test'` is `npm test`. They allow what it
 * reads as, so that nothing but the shell may be left out.
 */
export function withoutShell(command: string): string {
  const [shell = '', ...options] = shellWords(command)
  const script = options.pop()
  const runsScript = SHELL.test(shell) && SCRIPT.test(options.join(' '))
  return runsScript && script ? script.trim() : command
}

/** The words of a command line as a shell reads them; none when a quote is left open. */
function shellWords(line: string): string[] {
  const words = ['']
  let read = 0
  for (const [piece, single, double, escaped, plain] of line.trim().matchAll(PIECE)) {
    read += piece.length
    const part = single ?? double?.replace(/\\([$`"\\])/g, '$1') ?? escaped ?? plain
    words.push(part === undefined ? '' : words.pop() + part)
  }
  return read === line.trim().length ? words : []
}
