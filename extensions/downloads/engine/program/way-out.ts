import { type SiteProxyOptions, siteProxy } from '#packages/sandbox'
import { downloads } from '../state/downloads.ts'

/** What the downloader is started with to stay out of this computer’s own network. */
export interface WayOut {
  env: Record<string, string>
}

/**
 * The way of strangers’ links: the downloader follows them wherever they lead, so it goes through a
 * proxy that reaches everything but this computer and its network. Whoever opens one closes it.
 */
export async function openWay(
  options: Pick<SiteProxyOptions, 'dial' | 'reached'>,
): Promise<WayOut & { close(): Promise<void> }> {
  const { port, env, close } = await siteProxy({ allows: () => true, ...options })
  const proxy = `http://127.0.0.1:${port}`
  // By “--proxy” older versions go straight to what a page or a redirect names by “ftp:”.
  const all = { ftp_proxy: proxy, FTP_PROXY: proxy, all_proxy: proxy, ALL_PROXY: proxy }
  // It passes the proxy over for hosts that the person’s environment or system excepts.
  return { env: { ...env, ...all, NO_PROXY: '', no_proxy: '' }, close }
}

/** The way that all downloads share. Opened once, at the first link. */
export function wayOut(dial?: SiteProxyOptions['dial']): () => Promise<WayOut> {
  const { e } = downloads()
  let way: ReturnType<typeof openWay> | undefined
  e.onClose(() => void way?.then(({ close }) => close()).catch(() => {}))

  return () => {
    way ??= openWay({ dial }).catch((error) => {
      // The next link tries again.
      way = undefined
      throw error
    })
    return way
  }
}
