import type { Platform, PlatformUpdate, PlatformUpdater } from '../platform/types.ts'
import type { SignedFeed } from './types.ts'
import type { UpdateStates } from './update-state.ts'

/**
 * The platform’s updater, made when it is first asked for; what it does moves the state. `folder` is
 * the address of the folder that the feed lies in.
 */
export function theUpdater(
  { updater }: Pick<Platform, 'updater'>,
  folder: string,
  { show, failed }: UpdateStates,
): () => Promise<PlatformUpdater> {
  let only: Promise<PlatformUpdater> | undefined

  async function make() {
    const updates = await updater()
    updates.autoDownload = false
    updates.autoInstallOnAppQuit = true
    updates.setFeedURL({ provider: 'generic', url: folder })
    updates.on('update-available', ({ version }) => show({ version }))
    updates.on('download-progress', ({ percent }) => show({ at: 'getting', pct: percent }))
    updates.on('update-downloaded', ({ version }) => show({ at: 'ready', pct: 100, version }))
    updates.on('error', failed)
    return updates
  }

  return () => {
    only ??= make()
    return only
  }
}

/** Whether the updater, which reads the feed itself, will take what the proven one names. */
export function agrees({ version, files }: PlatformUpdate, feed: SignedFeed): boolean {
  const words = (list: PlatformUpdate['files']) =>
    JSON.stringify(list.map(({ url, sha512, size }) => [url, sha512, size]))
  return version === feed.version && words(files) === words(feed.files)
}
