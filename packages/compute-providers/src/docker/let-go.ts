import { sizeWords } from '#packages/contracts'
import { isComputeImage, isPulledImage } from '../images.ts'
import { failure } from '../last-words.ts'
import { isMachine } from '../new-machine.ts'
import type { LetGo } from '../types.ts'
import { containersOf } from './containers.ts'
import type { Engine } from './engine.ts'
import { stopOwnVm } from './own-vm.ts'

/** Lets Docker go when no machine runs in it: its images when asked, and its virtual machine. */
export async function letGo(engine: Engine, image: boolean): Promise<LetGo | undefined> {
  const { own, asleep, world } = engine
  if (await asleep()) return undefined
  const containers = (await containersOf(engine)).filter(({ name }) => own || isMachine(name))
  if (containers.some(({ runs }) => runs)) return undefined

  const lines: string[] = []
  let freed = 0
  if (image && containers.length === 0) {
    const bytes = await deleteImages(engine)
    freed = bytes ?? 0
    const size = freed > 0 ? ` (${sizeWords(freed)})` : ''
    if (bytes !== undefined) lines.push(`the compute image deleted${size}`)
  }
  if (own) {
    await stopOwnVm(world)
    lines.push('its machine stopped')
  }
  return lines.length > 0 ? { said: `Docker: ${lines.join(', and ')}`, freed } : undefined
}

/** Gives the bytes freed; undefined when there was none. */
async function deleteImages({ run, own }: Engine): Promise<number | undefined> {
  const list = await run(['image', 'ls', '--format', '{{.Repository}}:{{.Tag}} {{.ID}}'])
  const isOurs = own ? isComputeImage : isPulledImage
  const images = list.stdout
    .split('\n')
    .map((line) => line.trim().split(' '))
    .filter(([reference = '']) => isOurs(reference))
  if (images.length === 0) return undefined

  let bytes = 0
  for (const id of new Set(images.map(([, id = '']) => id))) {
    const { stdout } = await run(['image', 'inspect', '--format', '{{.Size}}', id])
    bytes += Number(stdout.trim()) || 0
  }
  const removal = await run(['rmi', ...images.map(([reference = '']) => reference)])
  if (removal.code !== 0) throw failure('The compute image wasn’t deleted from Docker', removal)
  return bytes
}
