import { TessaryError } from '#packages/contracts'
import { OLLAMA } from '#packages/models'
import { labFetch } from '../state/lab-fetch.ts'

/** The Hub, Ollama’s library, and where both send a download: whole hosts, never parts of a name. */
const HOSTS =
  /(?:^|\.)(?:huggingface\.co|hf\.co)$|^registry\.ollama\.ai$|\.r2\.cloudflarestorage\.com$/

const REDIRECTS = [301, 302, 303, 307, 308]
const MOST_REDIRECTS = 10

/**
 * Asks the Hub, Ollama’s library or Ollama on this computer, and nobody else. Redirects are looked at
 * before they are followed: none leads to this computer, and a key goes to no other host.
 */
export async function reach(address: string, request: RequestInit = {}): Promise<Response> {
  const fetch = labFetch()
  const headers = new Headers(request.headers)
  let url = new URL(address)
  if (url.origin === OLLAMA) return fetch(url.href, { ...request, headers, redirect: 'manual' })
  if (!isPullHost(url)) throw refused(`A pull doesn’t reach ${url.host}.`)
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const response = await fetch(url.href, { ...request, headers, redirect: 'manual' })
    const next = redirectOf(response, url)
    if (!next) return response
    await response.body?.cancel()
    if (!isPullHost(next)) {
      throw refused(`The download was sent to ${next.host}, which a pull doesn’t reach.`)
    }
    if (next.origin !== url.origin) headers.delete('authorization')
    // The Hub sends a repository’s old name to its new one, maybe without what was asked of it.
    else if (!next.search) next.search = url.search
    url = next
  }
  throw new TessaryError(`${new URL(address).host} sent the download round in circles.`, {
    status: 502,
  })
}

function isPullHost({ protocol, hostname, port }: URL) {
  return protocol === 'https:' && port === '' && HOSTS.test(hostname)
}

function redirectOf({ status, headers }: Response, from: URL): URL | null {
  const location = headers.get('location')
  return REDIRECTS.includes(status) && location !== null ? URL.parse(location, from.href) : null
}

function refused(line: string) {
  return new TessaryError(line, { status: 403 })
}
