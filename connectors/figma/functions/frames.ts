import { join } from 'node:path'
import { z } from 'zod'
import {
  badInput,
  count,
  defineFunction,
  type FunctionResult,
  withAccount,
} from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { fileOf } from '../client/file-of.ts'
import { client } from '../client/index.ts'
import { saveFrames } from '../frames/save-frames.ts'
import { wantedFrames } from '../frames/wanted.ts'

/** A node’s id; one inside an instance is a path of several. */
const NODE_ID = /^[\w-]+:[\w-]+(?:;[\w-]+:[\w-]+)*$/

export const fn = defineFunction({
  name: 'figma.frames',
  tier: 'read',
  says: withAccount(
    'Pictures of frames in a Figma file, by name or the frame in the link; with links, where Figma put each picture (for many frames), and how many Figma calls that took',
    ACCOUNT,
  ),
  input: z.object({
    link: z.string().min(1),
    frames: z.array(z.string()).optional(),
    scale: z.number().min(0.1).max(4).default(1),
    links: z.boolean().optional(),
  }),
  effect: ['reads'],
  needs: ['figma'],
  story: {
    doing: () => 'Bringing frames from Figma',
    done: (_, { summary }) => summary || 'Brought the frames',
  },
  async run({ link, frames, scale, links }, { paths }) {
    const file = fileOf(link)
    if (links) return pictureLinks(file.key, frames ?? (file.node ? [file.node] : []), scale)

    const chosen = await wantedFrames(file, frames)
    if (!chosen.length) {
      const line = 'None of those frames are in the file.'
      return { state: 'failed', summary: line, error: { line } }
    }
    const folder = join(paths.temp(), 'figma')
    const saved = await saveFrames(file.key, { wanted: chosen, scale, folder })
    return { summary: `Brought ${count(saved.length, 'frame')} from Figma`, data: saved }
  },
})

async function pictureLinks(key: string, asked: string[], scale: number): Promise<FunctionResult> {
  const ids = [...new Set(asked)].filter((id) => NODE_ID.test(id))
  if (!ids.length) throw badInput('Say which frames, by their ids.')
  const { urls, calls } = await client.pictures(key, ids, scale)
  const frames = ids.map((id) => ({ id, url: urls.get(id) ?? null }))
  const pictures = frames.filter(({ url }) => url).length
  return {
    summary: `Figma made pictures of ${pictures} of ${count(ids.length, 'frame')}, in ${count(calls, 'call')}`,
    data: { calls, frames },
  }
}
