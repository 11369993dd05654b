import { defineWays, token } from '#packages/engine'
import { HOSTED } from '../client/address.ts'
import { look } from '../client/key-check.ts'

export const ways = defineWays([
  token({
    label: 'Paste a token',
    line: 'Make a personal auth token in Sentry. A self-hosted Sentry also needs its address.',
    minutes: 2,
    steps: [
      {
        text: 'Open **Personal Tokens** in Sentry’s settings and click **Create New Token**.',
        open: `${HOSTED}/settings/account/api/auth-tokens/`,
      },
      {
        text: 'Name it **The Tessary**. Give it **Read** for **Organization**, **Project** and **Member**, and **Read & Write** for **Issue & Event**, nothing more.',
      },
      {
        text: 'Click **Create Token**, copy it and paste it here.',
        field: 'token',
        name: 'token',
        label: 'Your token',
        hint: 'sntryu_…',
      },
      {
        text: 'On a self-hosted Sentry, paste its address too. Leave it empty on sentry.io.',
        field: 'link',
        name: 'base',
        label: 'Your Sentry’s address',
        hint: 'only for a self-hosted Sentry',
        optional: true,
        env: ['SENTRY_API_BASE_URL'],
      },
    ],
    check: 'We ask Sentry for your organizations and count the projects the token can see.',
    env: ['SENTRY_AUTH_TOKEN'],
    look,
  }),
])
