import { messageOf, present, TessaryError } from '#packages/contracts'
import { ToolMissing } from '../program/errors.ts'
import { tool } from '../program/tool.ts'
import type { FoundVideo } from '../types/read.ts'
import { plainTitle, whoOf } from './found.ts'

/** Videos by words, 20 at most. */
export async function find(words: string, count = 5): Promise<FoundVideo[]> {
  const most = Math.min(20, Math.max(1, Math.round(count)))
  const search = `ytsearch${most}:${words}`
  const { entries } = await tool()
    .json(search, ['--flat-playlist', '--no-warnings'])
    .catch((error: unknown) => {
      throw searchFailure(error)
    })
  return (entries ?? []).flatMap((entry) => {
    if (!entry) return []
    const { url, webpage_url, id, title, duration } = entry
    const watch = `https://www.youtube.com/watch?v=${encodeURIComponent(id ?? '')}`
    return present({
      title: plainTitle(title),
      link: url ?? webpage_url ?? watch,
      who: whoOf(entry),
      seconds: Math.round(duration ?? 0),
      site: 'youtube',
    })
  })
}

function searchFailure(error: unknown) {
  if (error instanceof ToolMissing) {
    return new TessaryError(error.line, { fix: error.fix, status: 502 })
  }
  const fix = 'Try again in a moment.'
  return new TessaryError('YouTube couldn’t be searched.', {
    fix,
    detail: messageOf(error),
    status: 502,
  })
}
