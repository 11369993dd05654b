import { badInput, type Caller, type StepHandle } from '#packages/contracts'
import { outsideFetch } from '#packages/os'
import { linkOf } from '../reading/link.ts'
import { isShort, resolveShort, tweetIdOf } from '../reading/short-link.ts'
import { downloads } from '../state/downloads.ts'

/** The id of the post that a link leads to, also a short one. Throws 400 when it leads to none. */
export async function postIdIn(link: string, step: StepHandle, caller: Caller): Promise<string> {
  if (!isShort(link)) {
    const id = tweetIdOf(link)
    if (id) return id
    step.failed('It isn’t a tweet’s link.')
    throw badInput('That isn’t a link to a tweet.', {
      fix: 'Paste a tweet’s link: https://x.com/<name>/status/<number>.',
    })
  }
  const { e } = downloads()
  const target = await resolveShort(link, outsideFetch(e.fetch))
    .then((address) => linkOf(address, caller))
    .catch((error: unknown) => {
      e.log('downloads: the short link didn’t say where it goes', error)
    })
  const id = target && tweetIdOf(target)
  if (id) return id
  step.failed('It doesn’t go to a tweet.')
  throw badInput('That link doesn’t go to a tweet.', {
    fix: 'Paste the tweet’s own link: it has /status/ in it.',
  })
}
