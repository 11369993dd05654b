import { platformWords } from '#packages/os'
import type { GhAnswer, GogAnswer, ShownWay } from '../types.ts'
import { firstAccount, GOG_GET, GOG_PAGE } from './gog.ts'

const { computer } = platformWords()

/** What a way shows in place of its own words, by what its program says just now. */
type ProgramSheet = Partial<ShownWay> & Pick<ShownWay, 'steps' | 'ready'>

const GOG_LINE =
  'gog is a Google program that signs in with your own Google client. Once it is signed in, the Tessary asks it for what it needs and keeps no key of its own.'
const ADDRESS_HINT = 'you@gmail.com'
const ALLOW = 'Google opens in your browser: press **Allow** there.'

export function ghSheet({ state, who }: GhAnswer): ProgramSheet {
  if (state === 'ready') {
    const as = who ? ` as **@${who}**` : ''
    const text = `gh is on this ${computer} and signed in${as}. Press **Use gh** and the Tessary asks it for what it needs.`
    return { steps: [{ text }], start: 'Use gh', ready: true }
  }
  if (state === 'signed_out') {
    return {
      steps: [
        { text: `gh is on this ${computer} but isn’t signed in.` },
        {
          text: 'Press **Sign in to gh**. A code shows here: type it on the GitHub page that opens, and press **Authorize**.',
        },
      ],
      start: 'Sign in to gh',
      ready: true,
    }
  }
  return {
    steps: [
      {
        text: 'Install GitHub’s tool: open Terminal, paste this, and press Return.',
        copy: 'brew install gh',
        open: 'https://cli.github.com',
      },
      { text: 'Come back here when it is done.' },
    ],
    ready: false,
    why: `gh isn’t on this ${computer}.`,
  }
}

/** `used` is the address of the account that is connected through it already. */
export function gogSheet({ state, accounts }: GogAnswer, used?: string): ProgramSheet {
  const on = used ?? firstAccount(accounts)?.email

  if (state === 'ready') {
    const [only, ...others] = accounts
    const text =
      only && !others.length
        ? `gog is on this ${computer} and signed in to Google as **${only.email}**. Press **Use gog** and the Tessary asks it for what it needs.`
        : `gog is on this ${computer} and signed in to ${accounts.length} Google accounts. Pick the one the Tessary uses, and press **Use gog**.`
    return {
      steps: [
        { text },
        {
          text: `To connect an address gog isn’t signed in to, give it here and press **Sign in**. ${ALLOW}`,
          field: 'text',
          label: 'Another Google address',
          hint: ADDRESS_HINT,
          optional: true,
        },
      ],
      accounts: accounts.map(({ email, client }) => ({
        email,
        ...(client ? { client } : {}),
        ...(email === on ? { on: true } : {}),
      })),
      start: used ? 'Use this account' : 'Use gog',
      ready: true,
    }
  }

  if (state === 'signed_out') {
    return {
      line: GOG_LINE,
      steps: [
        {
          text: 'Make a sign-in client in your own Google Cloud project: open **Clients**, click **Create client**, pick **Desktop app**, and **Download JSON**. Turn on the **Gmail**, **Calendar**, **Drive** and **Sheets** APIs for the same project.',
          open: 'https://console.cloud.google.com/auth/clients',
        },
        {
          text: 'Drop the file you downloaded here. Leave it empty when gog has your client already.',
          field: 'json',
          label: 'Your client’s file',
          hint: 'client_secret_….json',
          optional: true,
        },
        {
          text: `Give your Google address and press **Sign in**. ${ALLOW}`,
          field: 'text',
          label: 'Your Google address',
          hint: ADDRESS_HINT,
        },
      ],
      start: 'Sign in',
      ready: true,
    }
  }

  const isHere = state === 'no_answer'
  return {
    line: GOG_LINE,
    steps: [
      isHere ? { text: 'gog is here, but it didn’t answer.' } : { text: GOG_GET, open: GOG_PAGE },
      { text: 'Come back here and press **Look again**.' },
    ],
    again: 'Look again',
    ready: false,
    why: isHere ? 'gog didn’t answer.' : `gog isn’t on this ${computer}.`,
  }
}
