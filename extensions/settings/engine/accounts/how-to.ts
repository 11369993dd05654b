import { platformWords } from '#packages/os'
import type { HowTo } from '../types.ts'
import type { Service } from './services.ts'

const BUTTON: Record<string, string> = {
  apple: `Allow on this ${platformWords().computer}`,
  whatsapp: 'Show the code to scan',
  discord: 'Add the bot to your server',
  instagram: 'Sign in with Facebook',
  youtube: 'Sign in with Google',
}

const WAITING: Record<string, string> = {
  apple:
    'macOS is asking you to allow Calendar, Reminders, Notes and Contacts, one by one. This goes on by itself.',
  whatsapp:
    'On your phone, open WhatsApp, then Linked devices › Link a device, and scan the code in your browser. This goes on by itself.',
}

/** How connecting a service goes that takes no pasted key. */
export function howTo(id: string, { name = id, effort = 1 }: Partial<Service> = {}): HowTo {
  const apple = id === 'apple'
  const waiting = wordsFor(WAITING, id)
  return {
    kind: apple ? 'mac' : 'browser',
    button: wordsFor(BUTTON, id) ?? `Sign in with ${name}`,
    minutes: effort > 1 ? 2 : 1,
    page: apple ? 'System Settings › Privacy & Security' : `${id}.com`,
    ...(waiting && { waiting }),
  }
}

/** The id comes from an address. */
function wordsFor(words: Record<string, string>, id: string) {
  return Object.hasOwn(words, id) ? words[id] : undefined
}
