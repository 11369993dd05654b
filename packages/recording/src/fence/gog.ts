import { isSame } from './accounts.ts'

/** Flags whose value is the next argument. */
const VALUED = new Set([
  '-a',
  '--account',
  '--client',
  '--color',
  '--access-token',
  '--enable-commands-exact',
  '--enable-commands',
  '--max',
  '--results',
  '--format',
  '--output',
  '-o',
])

const ABOUT_ITSELF = new Set(['--version', '-v', '--help'])

/** Why gog mustn’t be run so; `account` is the one that is allowed. */
export function refusedGog(args: string[], account: string | undefined): string | undefined {
  if (args.some((arg) => arg === '--access-token' || arg.startsWith('--access-token='))) {
    return 'gog never takes a token on its line under a flow'
  }
  const [command, action] = wordsIn(args)
  if (command === undefined && args.every((arg) => ABOUT_ITSELF.has(arg))) return undefined
  if (command === 'version') return undefined
  if (!account) return 'no Google account is allowed under this flow'

  const accounts = accountsIn(args)
  const isAllowed = accounts.every((name) => isSame(name, account))
  if (command === 'auth') {
    if (action !== 'list') {
      return `gog runs only \`auth list\` of its sign-ins under a flow (answered with ${account} alone), never another \`auth\` command`
    }
    return isAllowed ? undefined : `gog runs only as ${account} under a flow`
  }
  if (accounts.length !== 1 || !isAllowed) {
    return `gog runs only as ${account} under a flow, named with -a once: never another account, never without one`
  }
  const enabled = args[args.indexOf('--enable-commands-exact') + 1]
  const sends = args.includes('--enable-commands-exact') && Boolean(enabled)
  if (args.includes('--readonly') || sends) return undefined
  return 'gog only reads (--readonly) or runs the one command a send enables (--enable-commands-exact) under a flow'
}

/** Whether gog is asked for its sign-ins. */
export function isGogList(args: string[]): boolean {
  const [command, action] = wordsIn(args)
  return command === 'auth' && action === 'list'
}

/** The arguments without flags and their values. */
function wordsIn(args: string[]): string[] {
  const end = args.indexOf('--')
  const before = end < 0 ? args : args.slice(0, end)
  return before.filter((arg, at) => !arg.startsWith('-') && !VALUED.has(before[at - 1] ?? ''))
}

function accountsIn(args: string[]): string[] {
  return args.flatMap((arg, at) => {
    if (arg === '-a' || arg === '--account') return [args[at + 1] ?? '']
    if (arg.startsWith('--account=')) return [arg.slice('--account='.length)]
    const [, account] = /^-a(?!-)=?(.+)$/s.exec(arg) ?? []
    return account === undefined ? [] : [account]
  })
}
