import { join } from 'node:path'
import { messageOf } from '#packages/contracts'
import { appRoot, canRun, find } from '#packages/os'
import { didntHold, exeName, fetchTool } from './fetch-tool.ts'
import { hostArch, sourceOf } from './tool-sources.ts'
import type { DownloadedTool, ToolOptions } from './types.ts'

/*
 * The programs for video work, which aren’t expected on the person’s computer: taken from where
 * the person or the app put them, else fetched once into the home’s cache.
 */

/** The variable that names a tool’s place. */
const PLACES: Record<DownloadedTool, string> = {
  ffmpeg: 'FFMPEG',
  ffprobe: 'FFPROBE',
  'yt-dlp': 'YTDLP',
}

type Listener = NonNullable<ToolOptions['progress']>

interface Download {
  ended: Promise<unknown>
  listeners: Set<Listener>
}

/**
 * The downloads under way, by cache folder and address. They are the process’s: whoever wants
 * the same file in the same folder must wait for it, whatever engine asked first.
 */
const downloads = new Map<string, Download>()

/** The tool’s path, without ever fetching it. */
export function findTool(
  name: DownloadedTool,
  cache?: string,
  { platform = process.platform }: Pick<ToolOptions, 'platform'> = {},
): string | null {
  const file = exeName(name, platform)
  const places = [
    () => process.env[PLACES[name]],
    () => (process.env.TESSARY_PACKAGED === '1' ? null : find(name, { platform })),
    () => join(appRoot(), 'tools', file),
    () => cache && join(cache, 'tools', file),
  ]
  for (const place of places) {
    const path = place()
    if (path && canRun(path, platform)) return path
  }
  return null
}

/**
 * The tool’s path, fetched once when it isn’t there. Whoever asks for it meanwhile waits for the
 * same download and hears its progress. Its failures begin in lower case: `couldntGet` makes the
 * person’s line of them.
 */
export async function ensureTool(
  name: DownloadedTool,
  cache: string,
  options: ToolOptions = {},
): Promise<string> {
  const { platform = process.platform, arch = hostArch(), progress } = options
  const ready = findTool(name, cache, { platform })
  if (ready) return ready
  const source = options.source ?? sourceOf(name, platform, arch)
  if (!source) throw new Error('there’s no download of it for this device yet')

  const key = `${cache}\n${source.url}`
  const download =
    downloads.get(key) ??
    start(key, (tell) => {
      const fetchOptions = { ...options, platform, progress: tell }
      return fetchTool(name, join(cache, 'tools'), source, fetchOptions)
    })
  // One of its own for each caller: two may hand in the same function.
  const listener: Listener = (bytes, total) => progress?.(bytes, total)
  download.listeners.add(listener)
  try {
    await download.ended
  } finally {
    download.listeners.delete(listener)
  }
  const path = join(cache, 'tools', exeName(name, platform))
  if (!canRun(path, platform)) throw didntHold(exeName(name, platform))
  return path
}

/** The person’s line for a failed `ensureTool`. */
export function couldntGet(name: DownloadedTool, error: unknown): string {
  const what = name === 'yt-dlp' ? 'the downloader' : 'ffmpeg'
  return `Couldn’t get ${what}: ${messageOf(error)
    .trim()
    .replace(/[.\s]+$/, '')}.`
}

/** The log’s line for a tool that this device can’t fetch. */
export function noDownload(name: DownloadedTool): string {
  return `There’s no ${name} download for this device yet: install ${name} and give its path in ${PLACES[name]}.`
}

function start(key: string, fetching: (tell: Listener) => Promise<unknown>) {
  const listeners = new Set<Listener>()
  const ended = fetching((bytes, total) => {
    for (const listener of listeners) listener(bytes, total)
  }).finally(() => downloads.delete(key))
  const download = { ended, listeners }
  downloads.set(key, download)
  return download
}
