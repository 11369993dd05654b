import { badInput, blocked, TessaryError } from '#packages/contracts'
import { offline, type Way } from '#packages/engine'
import { platformWords } from '#packages/os'
import { slotOf } from '../accounts/account-id.ts'
import { firstAccount, GOG_GET } from '../catalogue/gog.ts'
import type { ConnectCore, GogAccount, GogAnswer, SignIns } from '../types.ts'
import { type Asked, begin, refuse } from './begin-and-end.ts'
import { findGog } from './find-gog.ts'
import { keptAnswer } from './kept-answer.ts'
import { accountsOf, signInFailed, signInLinkOf } from './program-words.ts'
import { clientFile, NO_CLIENT_FILE } from './sign-in-client.ts'

const SERVICES = 'gmail,calendar,drive,sheets,contacts'
/** It asks the person nothing, and prints plain text. */
const QUIET = ['--no-input', '--color', 'never']
const CANT_START = 127
const WAIT_MS = 30_000
const DETAIL_LETTERS = 400

/** The Google program gog, which holds the sign-ins of Google accounts. */
export function googleProgram(core: ConnectCore) {
  const { accounts, pending, exec } = core
  const { computer } = platformWords()
  const status = keptAnswer(askStatus, core.e.store.now)

  return {
    path,
    now: status.get,
    forget: status.forget,
    viaGog,

    /** The last value is the address; one before it is the text of a client file. */
    async connect(service: string, way: Way, values: string[], account?: string) {
      const file = values.length > 1 && values[0]?.trim()
      const address = values.at(-1)?.trim() || account
      if (address && !isAddress(address)) {
        throw badInput('That isn’t an address. A Google address looks like you@gmail.com.')
      }
      if (!address && (await status.get(true)).state === 'signed_out') {
        throw badInput('Give your Google address first.')
      }
      if (file) await giveClient(file)
      await viaGog(service, way, address, { fresh: Boolean(address) })
    },
  }

  function path() {
    if (core.gog !== undefined) return core.gog ?? undefined
    return findGog(core.env, core.env === process.env)
  }

  async function askStatus(): Promise<GogAnswer> {
    const program = path()
    if (!program) return { state: 'missing', accounts: [] }
    const args = ['auth', 'list', '--plain', '--no-input']
    const { code, out } = await exec(program, args, { timeout: WAIT_MS })
    if (code === CANT_START) return { state: 'missing', accounts: [] }
    const signedIn = code === 0 ? accountsOf(out) : []
    if (signedIn.length) return { state: 'ready', path: program, accounts: signedIn }
    // A program that fails proves nothing about the accounts it held.
    const isUnclear = code !== 0 && accounts.rows().some(({ tool }) => tool)
    return { state: isUnclear ? 'no_answer' : 'signed_out', path: program, accounts: [] }
  }

  async function viaGog(
    service: string,
    way: Way,
    account?: string,
    { fresh = true, signIn = true }: Parameters<SignIns['viaGog']>[3] = {},
  ) {
    const answer = await status.get(fresh)
    if (answer.state === 'missing') throw notHere()
    const target = { service, slot: slotOf(account), way: way.id }
    const row = accounts.row(service, target.slot)
    const address = row?.tool ?? account
    const signedIn = address && accountIn(answer, address)
    if (address && signIn && (!signedIn || row?.failed)) {
      signInAs(target, signedIn || { email: address })
    } else {
      writeAccount(target, pick(answer, service, address))
    }
  }

  /** The account of an address, else the one in use, else its own first. */
  function pick(answer: GogAnswer, service: string, address?: string): GogAccount {
    if (answer.state === 'no_answer') throw offline({ name: 'gog' })
    const used = accounts.rows(service).map(({ tool }) => tool)
    const inUse = answer.accounts.find(({ email }) => used.includes(email))
    const first = inUse ?? firstAccount(answer.accounts)
    if (!first) {
      throw blocked(
        'gog isn’t signed in to Google yet.',
        'Give your Google address on its sheet, and press Sign in.',
      )
    }
    const picked = address ? accountIn(answer, address) : first
    if (picked) return picked
    throw blocked(`gog isn’t signed in as ${address}.`, 'Press Sign in again on its sheet.')
  }

  function writeAccount({ service, slot, way }: Asked, { email }: GogAccount) {
    pending.end(service, slot)
    const account = accounts.accountFor(service, slot, { account: email, who: email })
    const line = `Through gog on this ${computer} · ${email}`
    accounts.putAccount(service, account, { via: 'cli', way, who: email, tool: email, seen: line })
    core.changed()
  }

  function signInAs(
    asked: Asked,
    { email, client }: Pick<GogAccount, 'email'> & Partial<GogAccount>,
  ) {
    const gog = path()
    if (!gog) throw notHere()
    const before = pending.at(asked.service, asked.slot)
    if (before) pending.stop(before)

    const clientArgs = client && client !== 'default' ? ['--client', client] : []
    const args = ['auth', 'add', email, '--services', SERVICES, '--force-consent', ...QUIET]
    const program = core.spawn(gog, [...args, ...clientArgs])
    const signIn = begin(core, asked, 'cli', { stop: () => program.stop() })
    program.onLine((line) => {
      const url = signIn.url ? undefined : signInLinkOf(line)
      if (!url) return
      signIn.url = url
      core.changed()
    })
    core.background(finishSignIn())

    async function finishSignIn() {
      const { code, out, err } = await program.done
      status.forget()
      const answer = code === 0 && (await status.get())
      if (!pending.isLive(signIn)) return
      try {
        if (answer) return writeAccount(asked, pick(answer, asked.service, email))
      } catch (error) {
        core.e.log('services: gog signed in, but the account didn’t connect', error)
      }
      refuse(core, signIn, signInFailed(`${err}\n${out}`, email))
    }
  }

  async function giveClient(file: string) {
    const program = path()
    if (!program) throw blocked(`gog isn’t on this ${computer}.`, GOG_GET)
    if (!clientFile(file)) throw badInput(NO_CLIENT_FILE)
    // Over its standard input: every user of the computer reads command lines.
    const args = ['auth', 'credentials', 'set', '-', ...QUIET]
    const { code, out, err } = await exec(program, args, { input: file, timeout: WAIT_MS })
    if (code !== 0) {
      throw new TessaryError('gog didn’t take that client file.', {
        fix: 'Download it again from the console’s Clients page, as a Desktop app.',
        detail: `${err}\n${out}`.trim().slice(0, DETAIL_LETTERS),
        status: 400,
      })
    }
    status.forget()
  }

  function notHere() {
    const fix = `${GOG_GET} Or connect Google with your own client.`
    return blocked(`gog isn’t on this ${computer}.`, fix)
  }
}

function accountIn({ accounts }: GogAnswer, address: string) {
  const lower = address.toLowerCase()
  return accounts.find(({ email }) => email.toLowerCase() === lower)
}

/** One that begins with a dash would be read as an option. */
function isAddress(text: string) {
  const [, domain = ''] = /^[^\s@-][^\s@]*@([^\s@]+)$/.exec(text) ?? []
  return domain.slice(1, -1).includes('.')
}
