import { inTurn } from '#packages/contracts'
import type {
  ChromeConnection,
  ChromeTab,
  PageEnd,
  PipeChrome,
  PipeChromeOptions,
} from '../types/chrome.ts'
import { counter } from './connection.ts'
import { type PipedChrome, pipedChrome } from './piped-chrome.ts'

const QUIET_MINUTE = 60_000
const ASK_MS = 150

type Work<T> = (tab: ChromeTab) => Promise<T>

/**
 * One headless Chrome for one kind of user. It starts at the first page, gives each page a fresh
 * tab, one after another in the order called, and closes itself after a quiet minute. Only a page
 * that is busy keeps the engine process alive.
 */
export function pipeChrome(options: PipeChromeOptions): PipeChrome {
  const nextId = counter()
  let chrome: PipedChrome | undefined
  let quiet: NodeJS.Timeout | undefined
  let busy = 0
  const oneByOne = inTurn()

  function close() {
    clearTimeout(quiet)
    chrome?.close()
    chrome = undefined
  }

  async function connected() {
    if (!chrome?.up()) chrome = pipedChrome(options, nextId)
    const { ready, connection } = chrome
    await ready
    return connection
  }

  async function take<T>(work: Work<T>, end: PageEnd) {
    if (end.stopped?.()) throw stopOf(end)
    const connection = await connected()
    return inTime(
      inTab(connection, (tab) => unlessStopped(work(tab), end)),
      end,
      close,
    )
  }

  return {
    async page(work, end = {}) {
      busy++
      clearTimeout(quiet)
      chrome?.hold(true)
      try {
        // Its turn may be a long time off.
        return await unlessStopped(
          oneByOne(() => take(work, end)),
          end,
        )
      } finally {
        busy--
        if (busy === 0 && chrome?.up()) {
          chrome.hold(false)
          quiet = setTimeout(close, options.idle ?? QUIET_MINUTE).unref()
        }
      }
    },
    close,
    up: () => chrome?.up() ?? false,
  }
}

/** Gives `work` a fresh tab, which is closed whatever comes of it. */
async function inTab<T>(connection: ChromeConnection, work: Work<T>): Promise<T> {
  const { targetId } = await connection.send('Target.createTarget', { url: 'about:blank' })
  const listening: (() => void)[] = []
  try {
    const attached = await connection.send<{ sessionId: string }>('Target.attachToTarget', {
      targetId,
      flatten: true,
    })
    const session = attached.sessionId
    return await work({
      send: (method, params) => connection.send(method, params, session),
      once: (method, ms) => connection.once(method, ms, session),
      on(method, listener) {
        const takeOut = connection.on(method, listener, session)
        listening.push(takeOut)
        return takeOut
      },
    })
  } finally {
    for (const takeOut of listening) takeOut()
    await connection.send('Target.closeTarget', { targetId }).catch(() => {})
  }
}

/** What comes of a page, unless it is too late first; then `close` ends Chrome, which may hang. */
async function inTime<T>(page: Promise<T>, end: PageEnd, close: () => void): Promise<T> {
  const { timeout, late } = end
  if (timeout === undefined) return page
  const ended = Promise.withResolvers<never>()
  const timer = setTimeout(() => {
    // First the reason: closing fails the page too.
    ended.reject(late?.() ?? new Error(`Chrome: the page didn’t finish in ${timeout} ms`))
    close()
  }, timeout)
  try {
    return await Promise.race([page, ended.promise])
  } finally {
    clearTimeout(timer)
  }
}

async function unlessStopped<T>(work: Promise<T>, end: PageEnd): Promise<T> {
  const { stopped } = end
  if (!stopped) return work
  const ended = Promise.withResolvers<never>()
  const asking = setInterval(() => stopped() && ended.reject(stopOf(end)), ASK_MS)
  try {
    return await Promise.race([work, ended.promise])
  } finally {
    clearInterval(asking)
  }
}

const stopOf = (end: PageEnd) => end.stop?.() ?? new Error('Stopped')
