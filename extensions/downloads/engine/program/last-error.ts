import { withoutKeys } from './without-keys.ts'

/**
 * The last error that the downloader told, without its "ERROR:"; undefined when it told none. It goes
 * into logs and records, and may name a whole link.
 */
export function lastError(err: string): string | undefined {
  // What is wrong with its own arguments comes as "yt-dlp: error:".
  const [, message] = [...err.matchAll(/^(?:ERROR|\S+: error):[ \t]*(\S.*)$/gm)].at(-1) ?? []
  return message && withoutKeys(message).trimEnd()
}
