import { retryAfterOf } from '#packages/engine'

/** In seconds: a service that asks for more than this has had enough for now. */
const WAIT_MOST = 600
const WAIT_UNSAID = 30
const RETRIES = 5

/** Calls again after the wait that a service asks for, a few times; any other failure is thrown. */
export async function patiently<Answer>(
  call: () => Promise<Answer>,
  sleep: (ms: number) => Promise<void>,
): Promise<Answer> {
  for (let retries = 0; ; retries++) {
    try {
      return await call()
    } catch (error) {
      const wait = retryAfterOf(error)
      if (wait === undefined || wait > WAIT_MOST || retries === RETRIES) throw error
      await sleep((wait || WAIT_UNSAID) * 1000)
    }
  }
}
