import type { OwnScreenModule } from '../api/screen.ts'

/** Where a screen’s files lie, from the page. */
export interface ScreenFiles {
  script: string
  style?: string
}

const loaded = new Map<string, Promise<OwnScreenModule>>()

/** A built-in screen, fetched at its first use; undefined for an app without one. */
export function loadScreen(id: string): Promise<OwnScreenModule> | undefined {
  const files = screens()[id]
  if (!files) return undefined
  const loading = loaded.get(id) ?? load(files)
  loaded.set(id, loading)
  loading.catch(() => loaded.delete(id))
  return loading
}

/** Whether a built-in app has a screen. */
export function hasScreen(id: string): boolean {
  return screens()[id] !== undefined
}

/** The build writes into the page which screens there are. */
function screens(): Record<string, ScreenFiles | undefined> {
  return JSON.parse(document.getElementById('screens')?.textContent || '{}')
}

async function load({ script, style }: ScreenFiles): Promise<OwnScreenModule> {
  if (style) await addSheet(style)
  return import(new URL(script, document.baseURI).href)
}

function addSheet(href: string) {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const link = document.createElement('link')
  Object.assign(link, { rel: 'stylesheet', href, onload: () => resolve(), onerror: reject })
  document.head.append(link)
  return promise
}
