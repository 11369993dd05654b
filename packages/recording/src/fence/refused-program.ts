import { basename } from 'node:path'
import type { AllowedAccounts } from '../types/index.ts'
import { refusedGh } from './gh/refused-gh.ts'
import { refusedGog } from './gog.ts'

/** With these yt-dlp signs in. */
const YTDLP_ACCOUNT = new Set([
  '--cookies',
  '--cookies-from-browser',
  '--username',
  '-u',
  '--password',
  '-p',
  '--netrc',
  '-n',
  '--netrc-location',
  '--netrc-cmd',
  '--video-password',
  '--ap-username',
  '--ap-password',
  '--ap-mso',
  '--client-certificate',
  '--client-certificate-key',
  '--client-certificate-password',
  '--add-header',
  '--add-headers',
])

/** Why a program mustn’t be run so; undefined when it may. */
export function refusedProgram(
  command: string,
  args: string[],
  accounts: AllowedAccounts,
): string | undefined {
  const program = programName(command)
  if (program === 'gog') return refusedGog(args, accounts.gog)
  if (program === 'gh') return refusedGh(args, accounts.gh)
  if (program === 'security') return 'the Keychain is never read through a program under a flow'
  if (program.startsWith('yt-dlp') && args.some(signsIn)) {
    return 'yt-dlp never signs in (cookies, a netrc, a name or a password) under a flow'
  }
  return undefined
}

export function programName(command: string): string {
  return basename(command).toLowerCase()
}

function signsIn(arg: string): boolean {
  const [flag = ''] = arg.split('=', 1)
  return YTDLP_ACCOUNT.has(flag)
}
