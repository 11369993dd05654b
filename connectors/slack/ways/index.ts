import { defineWays, token, type WayStep } from '#packages/engine'
import { platformWords } from '#packages/os'
import { look } from '../client/key-check.ts'
import manifest from './manifest.json' with { type: 'json' }

const APPS = 'https://api.slack.com/apps'
const CHECK = 'We ask Slack who the token belongs to and count the channels it can see.'

const ADMIN = 'On a work account, your admin may need to allow this.'
const REACTIONS =
  'Connected Slack before 5 Nov 2026? Add reactions:write to your Slack app’s user scopes, reinstall it, then reconnect Slack.'

const { computer } = platformWords()
const RECIPE = JSON.stringify(manifest, null, 2).replace('your Mac', `your ${computer}`)

/** What every user token begins with: https://docs.slack.dev/authentication/tokens */
const TOKEN = { field: 'token', label: 'Your token', starts: 'xoxp-' } satisfies Partial<WayStep>

export const ways = defineWays([
  token({
    id: 'manifest',
    label: 'Make your own Slack app',
    line: 'Make a small Slack app of your own from our recipe, install it in your workspace, and paste its token.',
    minutes: 4,
    steps: [
      {
        text: 'Open **Your Apps** on Slack and click **Create New App**, then **From a manifest**. Pick your workspace.',
        open: `${APPS}?new_app=1`,
      },
      {
        text: 'Pick **JSON**, delete what is there, paste this recipe, and click **Next**, then **Create**.',
        copy: RECIPE,
      },
      { text: 'Click **Install to Workspace**, then **Allow**.' },
      {
        text: 'Open **OAuth & Permissions**, copy the **User OAuth Token** and paste it here.',
        ...TOKEN,
      },
    ],
    check: CHECK,
    notes: [ADMIN, REACTIONS],
    env: ['SLACK_USER_TOKEN'],
    look,
  }),
  token({
    label: 'Paste a token you have',
    line: 'A user token from a Slack app you already made, with the scopes in our recipe.',
    minutes: 1,
    steps: [
      { text: 'Open your app on Slack, then **OAuth & Permissions**.', open: APPS },
      { text: 'Copy the **User OAuth Token** and paste it here.', ...TOKEN },
    ],
    check: CHECK,
    notes: [REACTIONS],
    look,
  }),
])
