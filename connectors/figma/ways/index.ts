import { defineWays, token } from '#packages/engine'
import { look } from '../client/key-check.ts'

export const ways = defineWays([
  token({
    line: 'Make a personal access token in Figma, read only.',
    minutes: 2,
    steps: [
      {
        text: 'Open Figma, click your name at the top left, then **Settings**.',
        open: 'https://www.figma.com/settings',
      },
      {
        text: 'Open the **Security** tab. Under **Personal access tokens**, click **Generate new token**.',
      },
      {
        text: 'Name it **The Tessary**, pick the longest time it lasts, and give it **read** access to everything, nothing more.',
      },
      {
        text: 'Figma shows the key once. Click **Copy** and paste it here.',
        field: 'token',
        label: 'Your key',
        starts: 'figd_',
      },
    ],
    check: 'We ask Figma who the key belongs to.',
    env: ['FIGMA_TOKEN'],
    look,
  }),
])
