import { outsideFetch } from '#packages/os'
import { inOwnNetwork } from '../program/own-network.ts'
import { downloads } from '../state/downloads.ts'
import type { PageInfo } from '../types/info.ts'
import { endingFor, endingIn } from './file-kinds.ts'

const WAIT_MS = 5_000

/**
 * The downloader tells neither the size of a plain file nor what one is that its link gives no ending:
 * its server does. What can’t be learnt stays away.
 */
export async function withFileFacts(info: PageInfo, link: string): Promise<PageInfo> {
  const { url, direct } = info
  const formats = info.formats ?? []
  const isOneFile = direct || formats.length <= 1
  if (!url || info.filesize || !isOneFile || /m3u8|dash/.test(info.protocol ?? '')) return info
  const { e } = downloads()
  // A page on the person’s own server may name files there; any other page may not.
  const fetch = (await inOwnNetwork(link)) ? e.fetch : outsideFetch(e.fetch)
  const answer = await fetch(url, { method: 'HEAD', signal: AbortSignal.timeout(WAIT_MS) }).catch(
    () => undefined,
  )
  if (!answer?.ok) return info
  const size = Number(answer.headers.get('content-length')) || undefined
  const ext = endingIn(url) ?? endingFor(answer.headers.get('content-type') ?? '') ?? info.ext
  return {
    ...info,
    ...(direct && { ext }),
    ...(size && { filesize: size }),
    ...(size &&
      formats.length > 0 && { formats: formats.map((format) => ({ ...format, filesize: size })) }),
  }
}
