import { perEngine } from '#packages/engine'
import { hasTool, toolPath } from '#packages/os'
import { downloads } from '../state/downloads.ts'

/** The first version that knows the option: https://github.com/yt-dlp/yt-dlp/wiki/EJS */
const SINCE = '2025.11.12'

/** By the downloader’s path, the arguments that its version takes. */
const argsOf = perEngine(() => new Map<string, Promise<string[]>>())

/** Gives the downloader a program that runs YouTube’s player code, without which it gets few formats. */
export function runtimeArgs(downloader: string): Promise<string[]> {
  if (!hasTool('node')) return Promise.resolve([])
  const args = argsOf().get(downloader) ?? askVersion(downloader)
  argsOf().set(downloader, args)
  return args
}

async function askVersion(downloader: string): Promise<string[]> {
  const { out } = await downloads().e.programs.exec(downloader, ['--version'])
  const version = /^\d{4}\.\d\d\.\d\d/.exec(out)?.[0]
  return version && version >= SINCE ? ['--js-runtimes', `node:${toolPath('node')}`] : []
}
