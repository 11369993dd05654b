/** The first whose ending fits. */
const SERVICES: [ending: string, who: string][] = [
  ['openrouter.ai', 'openrouter'],
  ['runware.ai', 'runware'],
  ['anthropic.com', 'anthropic'],
  ['openai.com', 'openai'],
  ['huggingface.co', 'huggingface'],
  ['slack.com', 'slack'],
  ['github.com', 'github'],
  ['githubusercontent.com', 'github'],
  ['sentry.io', 'sentry'],
  ['telegram.org', 'telegram'],
  ['figma.com', 'figma'],
  ['elevenlabs.io', 'elevenlabs'],
  ['googleapis.com', 'google'],
  ['google.com', 'google'],
]

const LOCAL = new Set(['127.0.0.1', 'localhost', '[::1]', '::1', '0.0.0.0'])

/** The service’s short name, else the host in small letters. */
export function whoOf(host: string): string {
  const lower = host.toLowerCase()
  return SERVICES.find(([ending]) => lower.endsWith(ending))?.[1] ?? lower
}

/** Whether it is a server on this computer. */
export function isLocal(url: string | URL): boolean {
  return LOCAL.has(new URL(url).hostname)
}
