/*
 * Declares the one way to connect a Hugging Face account: by a token. The steps lead to the page
 * that makes it and then take it in a field, `env` names two variables, and `look` is the check.
 */
import { defineWays, token } from '#packages/engine'
import { HUB } from '../client/addresses.ts'
import { look } from '../client/key-check.ts'

export const ways = defineWays([
  token({
    line: 'Make a read token in Hugging Face. Public models and datasets need nothing.',
    minutes: 1,
    steps: [
      {
        text: 'Open **Access Tokens** in Hugging Face and click **Create new token**. Pick **Read** and name it **The Tessary**.',
        open: `${HUB}/settings/tokens/new?tokenType=read`,
      },
      {
        text: 'Copy the token and paste it here.',
        field: 'token',
        label: 'Your key',
        starts: 'hf_',
      },
    ],
    check: 'We ask Hugging Face who the key belongs to.',
    env: ['HF_TOKEN', 'HUGGINGFACE_TOKEN'],
    look,
  }),
])
