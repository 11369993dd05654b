import { blocked } from '#packages/contracts'
import { askHost, hasHost } from '#packages/engine'
import { isLocalHost } from '#packages/os'
import { lab } from '../state/lab.ts'
import type { RenderAsk, Rendered } from '../types/calls.ts'
import { UA } from './bot.ts'
import { renderInChrome } from './browser.ts'

/** The desktop shell’s own browser session for the Lab’s pages. */
const PARTITION = 'persist:lab-web'

/** Reads a page in a browser, so that it is what a person would see. */
export function renderPage(page: RenderAsk, signal?: AbortSignal): Promise<Rendered> {
  const { options } = lab()
  if (options.render) return options.render(page)
  return hasHost() ? renderInShell(page) : renderInChrome(page, signal)
}

async function renderInShell(page: RenderAsk): Promise<Rendered> {
  const { url } = page
  const answer = await askHost('web.render', { ...page, ua: UA, partition: PARTITION })
  const final = answer.url || url
  // The shell follows redirects by itself.
  const host = URL.parse(final)?.hostname
  if (host && (await isLocalHost(host))) {
    throw blocked(
      `${url} leads to ${host}, an address of this computer or its own network.`,
      'Use an address that anyone can reach.',
    )
  }
  return {
    url,
    final,
    status: answer.status || 200,
    html: answer.html || '',
    ...(answer.png && { png: Buffer.from(answer.png, 'base64') }),
  }
}
