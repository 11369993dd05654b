import sharp from 'sharp'
import { channel, pipeToEngine } from '#packages/extension-sdk/src/channel.ts'
import { changePicture } from './change-picture.ts'
import { greyLevels } from './grey-levels.ts'
import { pictureFacts } from './picture-facts.ts'
import type { FromPictures, PictureWork, ToPictures } from './types.ts'

/*
 * The pictures’ process. It reads what strangers made, behind a wall where there is one: nothing of
 * the engine’s may be loaded here but its pipe.
 */

// Each picture is read once.
sharp.cache(false)
// Where the pictures together have few threads, none has more than one.
if (process.env.UV_THREADPOOL_SIZE) sharp.concurrency(1)

const pipe = pipeToEngine()
if (!pipe) throw new Error('This script is started by pictures().')
const engine = channel(pipe, (message) => void reply(message as ToPictures))
pipe.on('close', () => process.exit())
tell({ pid: process.pid })

async function reply({ id, ...work }: ToPictures) {
  try {
    tell({ id, answer: await answerTo(work) })
  } catch (error) {
    tell({ id, error: error instanceof Error ? error.message : String(error) })
  }
}

function answerTo(work: PictureWork) {
  if (work.do === 'facts') return pictureFacts(work.source)
  if (work.do === 'grey') return greyLevels(work.source, work)
  return changePicture(work.source, work.out, work.change)
}

function tell(message: FromPictures) {
  engine.send(message)
}
