import type { Mask } from '../types/index.ts'
import { TELEGRAM_READS } from './shapes/telegram.ts'

/** The person’s own accounts are only read while a day is recorded. */
export class ReadOnly extends Error {
  override name = 'ReadOnly'

  constructor(why: string) {
    super(`Not recorded: ${why} (packages/recording/README.md)`)
  }
}

/** Services whose answers are cut down to what the mask lets in. */
export type Shape = 'telegram' | 'figma'

const TELEGRAM = 'api.telegram.org'
const FIGMA = 'api.figma.com'

export function isShape(who: string): who is Shape {
  return who === 'telegram' || who === 'figma'
}

/** Why a request isn’t passed on; undefined when it is. `url` is the real address. */
export function refusedRead(
  shape: Shape,
  method: string,
  url: string | URL,
  mask: Mask | undefined,
): string | undefined {
  if (!mask) {
    return 'there is no mask on this Mac, so nothing of the founder’s own accounts is recorded'
  }
  const { host, pathname } = new URL(url)
  if (shape === 'telegram') return refusedTelegram(host, pathname)
  return refusedFigma(method, host, pathname, mask)
}

function refusedTelegram(host: string, path: string): string | undefined {
  if (host !== TELEGRAM) return `Telegram is read only at ${TELEGRAM}, not ${host}`
  const method = /^\/bot[^/]+\/([a-z]+)$/i.exec(path)?.[1]
  if (!method) return 'only the Bot API’s reads are recorded (no file is downloaded)'
  if (TELEGRAM_READS.includes(method)) return undefined
  return `Telegram’s ${method} would change the founder’s account: only ${TELEGRAM_READS.join(', ')} are recorded`
}

function refusedFigma(method: string, host: string, path: string, mask: Mask): string | undefined {
  if (method !== 'GET') {
    return `a ${method} to Figma would change the founder’s account: only reads are recorded`
  }
  if (host !== FIGMA) return `Figma is read only at ${FIGMA}, not ${host}`
  if (path === '/v1/me') return undefined
  const file = /^\/v1\/(?:files|images)\/([a-z\d]+)(?:\/|$)/i.exec(path)?.[1]
  if (!file) return 'only the founder’s Figma files on the mask’s table are read'
  return mask.file(file) ? undefined : 'that Figma file isn’t on the mask’s table'
}
