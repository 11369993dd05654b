import { TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { makerOf } from '../facts/makers.ts'
import { libraryIdOf } from '../who/choice/helper-models.ts'
import type { ProviderDef } from './types.ts'

export const claudeCode = planOf({
  id: 'claude-code',
  name: 'Claude Code',
  account: 'Claude',
  install: 'https://claude.com/product/claude-code',
})

export const codex = planOf({
  id: 'codex',
  name: 'Codex',
  account: 'ChatGPT',
  install: 'https://developers.openai.com/codex',
})

interface Plan {
  id: string
  name: string
  /** Whose subscription pays it. */
  account: string
  /** The page to get the helper from. */
  install: string
}

/**
 * A coding helper on the person’s subscription. It writes no words through a wire: work that runs
 * on a plan is handed to the helper itself.
 */
function planOf({ id, name, account, install }: Plan): ProviderDef {
  return {
    id,
    name,
    logo: id,
    kind: 'plan',
    role: 'agent',
    way: null,
    tier: 'subscription',
    makes: ['text'],
    line: `${account} plan · Design, Code`,
    connect: { how: 'plan', install },

    async check(_conn, { helpers }) {
      const helper = helpers?.list().find((one) => one.id === id)
      const state = helper && (await helpers?.detect(id).catch(() => undefined))
      const { computer } = platformWords()
      if (!helper || !state || state === 'not_installed') {
        throw new TessaryError(`${name} isn’t on this ${computer}.`, {
          fix: `Get it from ${install.replace('https://', '')}, then sign in.`,
          status: 404,
        })
      }
      if (state !== 'ready') {
        throw new TessaryError(`${name} is on this ${computer} but signed out.`, {
          fix: `Sign in to ${name}, then ask again.`,
          status: 401,
        })
      }
      return { money: { kind: 'none' }, listed: helper.models.length }
    },

    async offers(_conn, { helpers }) {
      const helper = helpers?.list().find((one) => one.id === id)
      if (!helper) return []
      const { maker, logo } = makerOf({ id: `${helper.maker}/`, name: '' })
      return helper.models.map((model) => {
        const same = libraryIdOf(helper, model)
        return {
          id: model.id,
          name: model.name,
          section: 'text',
          takes: ['words'],
          makes: ['words'],
          price: null,
          facts: { name: model.name, maker, logo },
          ...(same && { same }),
        }
      })
    },
  }
}
