import { badInput, TessaryError } from '#packages/contracts'
import type { Way } from '#packages/engine'
import { slotOf } from '../accounts/account-id.ts'
import type { ConnectCore, ConnectInput, SignIns } from '../types.ts'
import type { Asked } from './begin-and-end.ts'
import { cameBack, signInBrowser, signInByCode } from './browser-sign-in.ts'
import { signInDevice } from './device-sign-in.ts'
import { githubProgram } from './github-program.ts'
import { googleProgram } from './google-program.ts'
import { pairPhone } from './pair-phone.ts'
import { looksRight, pasteKey } from './paste-key.ts'
import { renew } from './renew.ts'

const DEFAULT_PORT = 5181

/** Gets accounts connected: by a pasted key, in the browser, through a program or by a phone. */
export function signIns(core: ConnectCore): SignIns {
  const { catalogue, accounts, pending, whatsapp } = core
  const gh = githubProgram(core)
  const gog = googleProgram(core)
  let origin = `http://localhost:${core.env.TESSARY_PORT || DEFAULT_PORT}`

  return {
    async connect(service, input, { callback = `${origin}/services/callback` } = {}) {
      const { name } = core.def(service)
      const values = valuesOf(input)
      const way = await pickWay(service, input.way, values)
      if (!way) throw new TessaryError(catalogue.notYetOf(service) ?? '', { status: 403 })

      const { account, then: code } = input
      const asked: Asked = { service, slot: slotOf(account), way: way.id }
      const [first] = values
      switch (way.action) {
        case 'paste':
          if (values.length) return pasteKey(core, asked, { way, values })
          throw badInput(`${name} needs a key. Paste it on its sheet in Settings › Accounts.`)
        case 'gh':
          return gh.connect(asked)
        case 'gog':
          return gog.connect(service, way, values, account)
        case 'device':
          return signInDevice(core, asked, first)
        case 'oauth':
          return signInBrowser(core, asked, { file: first, redirect: callback })
        case 'code':
          return signInByCode(core, asked, { id: first, code })
        case 'qr':
          return pairPhone(core, asked)
      }
    },

    callback: (query) => cameBack(core, query),

    async cancel(service, account) {
      core.def(service)
      const signIns = pending
        .of(service)
        .filter(({ slot }) => account === undefined || slot === slotOf(account))
      for (const signIn of signIns) pending.stop(signIn)
      if (accounts.own(service)?.failed) accounts.putOwn(service, { state: 'not_connected' })
      core.changed()
      const wasPairing = signIns.some(({ how }) => how === 'qr')
      if (wasPairing && !accounts.rows(service).length) await whatsapp.forget()
    },

    keyCheck(service, values, wayId, account) {
      core.def(service)
      const way = wayId === undefined ? pasteWay(service) : catalogue.wayOf(service, wayId)
      if (way?.action !== 'paste' || !looksRight({ way, values })) {
        return { ok: false, error: 'wrong_key' }
      }
      pasteKey(core, { service, slot: slotOf(account), way: way.id }, { way, values })
      return { ok: true }
    },

    reachedAt(reached) {
      origin = reached
    },

    ghNow: gh.now,
    gogPath: gog.path,
    gogNow: gog.now,
    viaGog: gog.viaGog,
    renew: (row) => renew(core, row),
    forget() {
      gh.forget()
      gog.forget()
    },
  }

  /** The way named; else one for the values; else one that needs none and can start now. */
  async function pickWay(service: string, id: string | undefined, values: string[]) {
    const first = catalogue.wayOf(service)
    if (id !== undefined) return catalogue.wayOf(service, id) ?? first
    if (values.some(Boolean)) return pasteWay(service) ?? first
    for (const way of catalogue.waysOf(service)) {
      if (way.action !== 'paste' && (await canStart(way))) return way
    }
    return first
  }

  async function canStart({ action }: Way) {
    return action !== 'gog' || (await gog.now(true)).state === 'ready'
  }

  function pasteWay(service: string) {
    return catalogue.waysOf(service).find(({ action }) => action === 'paste')
  }
}

/** What the person gave for the way’s fields; empty when nothing was given at all. */
function valuesOf({ key, keys = [] }: ConnectInput) {
  if (keys.some(Boolean) || !key) return keys
  return [key]
}
