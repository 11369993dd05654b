import { blocked } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { ConnectCore, GhAnswer, PendingSignIn } from '../types.ts'
import { type Asked, begin, leaveUnfinished, refuse } from './begin-and-end.ts'
import { keptAnswer } from './kept-answer.ts'
import { unreachable } from './program-words.ts'

const { computer } = platformWords()

const HOST = ['--hostname', 'github.com']
const STATUS_MS = 10_000
const WHO_MS = 15_000
const DEVICE_PAGE = 'https://github.com/login/device'

/** GitHub’s own program gh, which holds the sign-in. */
export function githubProgram(core: ConnectCore) {
  const { accounts, pending, exec } = core
  const status = keptAnswer(askStatus, core.e.store.now)

  return {
    now: () => status.get(),
    forget: status.forget,

    /** Connects the account that it is signed in to, or signs it in first. */
    async connect(asked: Asked) {
      const { state } = await status.get()
      if (state === 'missing') {
        throw blocked(`gh isn’t on this ${computer}.`, 'Install it, or paste a token instead.')
      }
      if (state === 'signed_out') return signIn(asked)
      return connectSignedIn(begin(core, asked, 'cli'))
    },
  }

  async function askStatus(): Promise<GhAnswer> {
    const { code, out, err } = await exec('gh', ['auth', 'status', ...HOST], { timeout: STATUS_MS })
    if (code === 0) {
      const who = /account (\S+)/.exec(`${out}\n${err}`)?.[1]
      return { state: 'ready', ...(who ? { who } : {}) }
    }
    const version = await exec('gh', ['--version'], { timeout: STATUS_MS })
    return { state: version.code === 0 ? 'signed_out' : 'missing' }
  }

  async function connectSignedIn(signIn: PendingSignIn) {
    const { id: service, slot, way } = signIn
    const { code, out } = await exec('gh', ['api', 'user', '--jq', '.login'], { timeout: WHO_MS })
    status.forget()
    const login = out.trim()
    if (code !== 0 || !login) {
      return leaveUnfinished(core, signIn, 'gh didn’t say who is signed in.')
    }
    if (!pending.isLive(signIn)) return

    pending.end(service, slot)
    const who = `@${login}`
    const account = accounts.accountFor(service, slot, { account: login, who })
    // The program holds one sign-in at a time.
    for (const row of accounts.rows(service)) {
      if (row.via === 'cli' && row.account !== account) accounts.drop(row)
    }
    accounts.putAccount(service, account, { via: 'cli', way, who })
    core.changed()
  }

  function signIn(asked: Asked) {
    const args = ['auth', 'login', ...HOST, '--web', '--git-protocol', 'https', '--skip-ssh-key']
    const program = core.spawn('gh', args, { input: '\n' })
    const stop = () => program.stop()
    const signIn = begin(core, asked, 'cli', { url: DEVICE_PAGE, stop })

    program.onLine((line) => {
      const code = /one-time code: ([A-Z0-9]{4}-[A-Z0-9]{4})/.exec(line)?.[1]
      const url = /https:\/\/github\.com\/login\/device[^\s.]*/.exec(line)?.[0]
      if (!code && !url) return
      Object.assign(signIn, code && { code }, url && { url })
      core.changed()
    })
    core.background(finishSignIn())

    async function finishSignIn() {
      const { code, out, err } = await program.done
      status.forget()
      if (code === 0 && pending.isLive(signIn)) return connectSignedIn(signIn)
      if (unreachable(`${out}\n${err}`)) leaveUnfinished(core, signIn, 'GitHub didn’t answer.')
      else refuse(core, signIn)
    }
  }
}
