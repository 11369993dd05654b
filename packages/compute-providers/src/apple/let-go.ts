import { isRecord, parseJson, sizeWords } from '#packages/contracts'
import { isComputeImage, isPulledImage } from '../images.ts'
import { failure } from '../last-words.ts'
import type { LetGo } from '../types.ts'
import { containersOf, imagesOf } from './containers.ts'
import type { AppleRuntime } from './runtime.ts'
import { stopService } from './service.ts'

/** Lets a running service go when no container runs in it: its images when asked, and itself. */
export async function letGo(runtime: AppleRuntime, image: boolean): Promise<LetGo | undefined> {
  const containers = await containersOf(runtime)
  if (containers.some(({ runs }) => runs)) return undefined

  const lines: string[] = []
  const bytes = image && containers.length === 0 ? await deleteImages(runtime) : undefined
  const freed = bytes ?? 0
  const size = freed > 0 ? ` (${sizeWords(freed)})` : ''
  if (bytes !== undefined) lines.push(`the compute image deleted${size}`)
  if (runtime.own) {
    await stopService(runtime)
    lines.push('stopped')
  }
  return lines.length > 0
    ? { said: `Apple’s container: ${lines.join(', and ')}`, freed }
    : undefined
}

/** Gives the bytes freed; undefined when there was none. */
async function deleteImages(runtime: AppleRuntime): Promise<number | undefined> {
  const images = (await imagesOf(runtime)).filter(runtime.own ? isComputeImage : isPulledImage)
  if (images.length === 0) return undefined
  const before = await imageBytes(runtime)
  const removal = await runtime.run(['image', 'delete', ...images])
  if (removal.code !== 0) {
    throw failure('The compute image wasn’t deleted from Apple’s container', removal)
  }
  const after = await imageBytes(runtime)
  return before === undefined || after === undefined ? 0 : Math.max(0, before - after)
}

async function imageBytes({ run }: AppleRuntime): Promise<number | undefined> {
  const { stdout } = await run(['system', 'df', '--format', 'json'])
  const use = parseJson(stdout)
  const images = isRecord(use) && isRecord(use.images) ? use.images : {}
  return typeof images.sizeInBytes === 'number' ? images.sizeInBytes : undefined
}
