import { basename } from 'node:path'
import { isPlain } from '../normal/canonical.ts'

interface StatusRead {
  program: RegExp
  args: string[]
  /** What may follow; nothing unless given. */
  more?: 'anything' | 'a filter'
}

/** They only tell how things are. */
const STATUS_READS: StatusRead[] = [
  { program: /^gh$/, args: ['auth', 'status'], more: 'anything' },
  { program: /^gh$/, args: ['api', 'user'], more: 'a filter' },
  { program: /^gh$/, args: ['--version'] },
  { program: /^gog$/, args: ['auth', 'list'], more: 'anything' },
  { program: /^gog$/, args: ['--version'] },
  { program: /^(?:claude|codex)$/, args: ['--version'] },
  { program: /^(?:claude|codex)$/, args: ['--help'] },
  { program: /^yt-dlp/, args: ['--version'] },
  { program: /^ffmpeg$/, args: ['-version'] },
]

/** Whether a program’s run may be asked any number of times, whatever was recorded. */
export function isStatusRead(request: unknown): boolean {
  if (!isPlain(request) || request.input !== undefined) return false
  const { cmd, args } = request
  if (typeof cmd !== 'string' || !Array.isArray(args)) return false
  if (!args.every((arg) => typeof arg === 'string')) return false
  const name = basename(cmd).toLowerCase()
  return STATUS_READS.some(
    ({ program, args: first, more }) =>
      program.test(name) &&
      first.every((arg, at) => arg === args[at]) &&
      mayFollow(args.slice(first.length), more),
  )
}

function mayFollow(rest: string[], more: StatusRead['more']): boolean {
  if (more === 'anything' || rest.length === 0) return true
  if (more === undefined) return false
  const [option = '', ...after] = rest
  if (option.startsWith('--jq=')) return mayFollow(after, more)
  return /^(?:--jq|-q)$/.test(option) && after.length > 0 && mayFollow(after.slice(1), more)
}
