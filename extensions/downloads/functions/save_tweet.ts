import { z } from 'zod'
import { dateWords, defineFunction } from '#packages/contracts'
import { saveTweet } from '../engine/posts/save-tweet.ts'
import { savedTweetWords } from '../engine/posts/saved-tweet-words.ts'

export const fn = defineFunction({
  name: 'downloads.save_tweet',
  tier: 'action',
  says: 'Save a tweet by its link: its words, who posted it and when, its links and the post it quotes into Your work, its pictures and video into the Library',
  input: z.object({ link: z.string().min(1) }),
  effect: ['makes'],
  makes: 'file',
  story: {
    doing: () => 'Saving a tweet',
    done: (_, { summary }) => summary ?? 'Saved',
  },
  undo: 'Remove it from the list; the file stays in Your work › Downloads.',
  async run(input, ctx) {
    const answer = await saveTweet(input, ctx)
    const { id: download, at, files } = answer.row
    const open = '#/downloads'
    if (answer.already) {
      const day = dateWords(at, { day: 'numeric', month: 'short' })
      const summary = `You saved this tweet on ${day}.`
      return { summary, data: { download, already: true }, open }
    }
    return { summary: savedTweetWords(answer), data: { download, file: files[0] }, open }
  },
})
