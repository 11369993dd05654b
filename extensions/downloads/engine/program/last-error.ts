import { notBuilt } from '../state/not-built.ts'

/** The last error that the downloader told, without its "ERROR:"; undefined when it told none. */
export function lastError(err: string): string | undefined {
  return notBuilt('lastError', err)
}
