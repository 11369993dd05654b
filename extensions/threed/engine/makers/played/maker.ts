import { pictures } from '#packages/media'
import { mockMs, pause } from '#packages/models'
import { Ids } from '#packages/store'
import type { DrawnPicture, MadeModel, PictureMaker } from '../../types/makers.ts'
import { vase } from './vase.ts'

const PICTURE_MS = 3000
const MODEL_MS = 20_000
const SHAPE_MS = 1000

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="1024" height="1024">
  <rect width="100%" height="100%" fill="#dcdcda"/>
  <ellipse cx="512" cy="850" rx="210" ry="34" fill="#bdbdb9"/>
  <path d="M390 850C250 620 270 470 400 360C450 310 430 230 400 180H624C594 230 574 310 624 360C754 470 774 620 634 850Z" fill="#1f5c70"/>
  <path d="M390 850C340 768 310 695 301 630H723C714 695 684 768 634 850Z" fill="#8c4529"/>
</svg>`

/** Draws a vase, whatever was asked for. */
export async function playedPicture(
  signal: AbortSignal,
  { usd: cost }: PictureMaker,
): Promise<DrawnPicture> {
  await pause(mockMs(PICTURE_MS), signal)
  const png = await pictures().bytes(Buffer.from(PICTURE), { format: 'png' }, signal)
  return { png: Buffer.from(png), cost }
}

/** Turns a vase, whatever was asked for. */
export async function playedModel(uuid: string, signal: AbortSignal): Promise<MadeModel> {
  await pause(mockMs(MODEL_MS), signal)
  return { glb: vase(), uuid }
}

export async function playedShape(signal: AbortSignal): Promise<string> {
  await pause(mockMs(SHAPE_MS), signal)
  return Ids.world()
}
