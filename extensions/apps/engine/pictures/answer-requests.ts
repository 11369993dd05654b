import type { ChromeTab } from '#packages/engine'
import type { AnswerPage, PageRequest } from '../types/look.ts'

/** https://chromedevtools.github.io/devtools-protocol/tot/Fetch/#event-requestPaused */
interface PausedRequest {
  requestId: string
  request: { method: string; url: string; postData?: string }
}

/** Answers all that a page asks at its own address; `open` counts what still waits. */
export function answerRequests(tab: ChromeTab, answer: AnswerPage): { open: number } {
  const requests = { open: 0 }

  async function fulfil({ requestId, request }: PausedRequest) {
    const { status, type, body } = await answer(requestOf(request))
    await tab.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: [
        { name: 'content-type', value: type },
        { name: 'cache-control', value: 'no-store' },
      ],
      body: Buffer.from(body).toString('base64'),
    })
  }

  async function answerOne(paused: PausedRequest) {
    const { requestId } = paused
    requests.open++
    await fulfil(paused)
      .catch(() => tab.send('Fetch.failRequest', { requestId, errorReason: 'Failed' }))
      // A page that has ended no longer waits for it.
      .catch(() => {})
    requests.open--
  }

  tab.on<PausedRequest>('Fetch.requestPaused', (paused) => void answerOne(paused))
  return requests
}

function requestOf({ method, url, postData }: PausedRequest['request']): PageRequest {
  const { pathname, search } = new URL(url)
  const path = pathname + search
  return postData === undefined ? { method, path } : { method, path, body: postData }
}
