import { defineWays } from '#packages/engine'
import { platformWords } from '#packages/os'

const { computer } = platformWords()

export const ways = defineWays([
  {
    id: 'qr',
    label: 'Scan a code',
    action: 'qr',
    line: `Link this ${computer} like WhatsApp Web: scan a code with your phone. Your phone needs to come online now and then.`,
    minutes: 1,
    steps: [
      { text: 'Press **Show the code**.' },
      {
        text: 'On your phone, open WhatsApp, then **Settings** › **Linked devices** › **Link a device**, and scan the code.',
      },
    ],
    start: 'Show the code',
    check: `We wait for WhatsApp to say the phone linked this ${computer}.`,
    notes: [
      'This is not an official WhatsApp way in. WhatsApp could stop it, or sign the phone out.',
    ],
    stores: 'nothing',
  },
])
