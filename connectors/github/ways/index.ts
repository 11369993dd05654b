import { defineWays, device, token } from '#packages/engine'
import { platformWords } from '#packages/os'
import { look } from '../client/key-check.ts'

const { computer } = platformWords()

const SETTINGS = 'https://github.com/settings'

export const ways = defineWays([
  {
    id: 'gh',
    label: `Use gh on this ${computer}`,
    action: 'gh',
    line: `GitHub’s own tool on this ${computer} signs you in. The Tessary asks it for what it needs and keeps no key of its own.`,
    minutes: 1,
    check: 'We ask gh who is signed in.',
    stores: 'nothing',
  },
  token({
    label: 'Paste a token',
    line: 'Make a fine-grained token on GitHub for the repositories you pick.',
    minutes: 2,
    steps: [
      {
        text: 'Open **Fine-grained tokens** on GitHub and click **Generate new token**.',
        open: `${SETTINGS}/personal-access-tokens/new`,
      },
      {
        text: 'Name it **The Tessary**. Under **Repository access**, pick the repositories it may use.',
      },
      {
        text: 'Under **Permissions**, give **Issues**, **Pull requests** and **Contents** read and write (Contents write is for Merge).',
      },
      {
        text: 'Click **Generate token**, copy it and paste it here.',
        field: 'token',
        label: 'Your token',
        hint: 'github_pat_… or ghp_…',
      },
    ],
    check: 'We ask GitHub who the token belongs to and count the repositories it can see.',
    env: ['GITHUB_API_TOKEN', 'GITHUB_TOKEN'],
    look,
  }),
  device({
    id: 'device',
    label: 'Your own GitHub app',
    line: 'Register a small app of your own on GitHub, then sign in with a code. Nothing of ours sits in between.',
    minutes: 3,
    steps: [
      { text: 'Open **New OAuth app** on GitHub.', open: `${SETTINGS}/applications/new` },
      {
        text: 'Name it **The Tessary**. For **Homepage URL** and **Authorization callback URL**, paste this.',
        copy: 'http://127.0.0.1',
      },
      { text: 'Tick **Enable Device Flow**, then click **Register application**.' },
      {
        text: 'Copy the **Client ID** and paste it here.',
        field: 'code',
        name: 'client',
        label: 'Client ID',
        hint: 'Ov23… or Iv1.…',
      },
      {
        text: 'Press **Get a code**. Type the code on the GitHub page that opens, and press **Authorize**.',
      },
    ],
    start: 'Get a code',
    check: 'We ask GitHub who signed in.',
    look,
  }),
])
