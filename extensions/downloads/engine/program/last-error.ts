/** The last error that the downloader told, without its "ERROR:"; undefined when it told none. */
export function lastError(err: string): string | undefined {
  // What is wrong with its own arguments comes as "yt-dlp: error:".
  return [...err.matchAll(/^(?:ERROR|\S+: error):[ \t]*(\S.*)$/gm)].at(-1)?.[1]?.trimEnd()
}
