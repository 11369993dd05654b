import { defineWays, token } from '#packages/engine'
import { LINKS } from '../client/addresses.ts'
import { look } from '../client/key-check.ts'

export const ways = defineWays([
  token({
    label: 'Make a bot',
    line: 'Make a bot of your own with Telegram’s BotFather. The Tessary reads what people send it, and answers through it.',
    minutes: 3,
    steps: [
      { text: 'Open **@BotFather** in Telegram.', open: `${LINKS}/BotFather` },
      {
        text: 'Send it **/newbot**, then a name for your bot, then a username that ends in **bot**.',
      },
      {
        text: 'BotFather answers with a **token**. Copy it and paste it here.',
        field: 'token',
        label: 'Your bot’s token',
        hint: 'numbers, a colon, then letters',
      },
      { text: 'Open your bot in Telegram and send it any message once, so it can answer you.' },
    ],
    check: 'We ask Telegram which bot it is and count the messages waiting for it.',
    env: ['TELEGRAM_BOT_TOKEN'],
    look,
  }),
])
