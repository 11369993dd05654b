/**
 * Waits until `begin` is called back. Rejects with the signal’s reason when that comes first, after
 * what `begin` answered has ended the wait.
 */
export async function abortable(
  begin: (done: () => void) => unknown,
  signal?: AbortSignal,
): Promise<void> {
  throwIfAborted(signal)
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const end = begin(resolve)
  const abort = () => {
    if (typeof end === 'function') end()
    reject(reasonOf(signal))
  }
  signal?.addEventListener('abort', abort, { once: true })
  try {
    await promise
  } finally {
    signal?.removeEventListener('abort', abort)
  }
}

export function throwIfAborted(signal?: AbortSignal) {
  if (signal?.aborted) throw reasonOf(signal)
}

function reasonOf(signal?: AbortSignal): unknown {
  return signal?.reason ?? new DOMException('This operation was aborted', 'AbortError')
}
