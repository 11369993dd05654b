import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { PRESS } from '#packages/engine'
import { stepWords } from './step-words.ts'
import { inTurn } from './test-tools.ts'

const HUB = 'https://huggingface.co'

const ANSWERS: Record<string, string> = {
  [`${HUB}/api/models/org/tiny?blobs=true`]: JSON.stringify({
    id: 'org/tiny',
    sha: 'c0ffee',
    siblings: [{ rfilename: 'README.md', size: 4, blobId: 'abc' }],
  }),
  [`${HUB}/org/tiny/resolve/c0ffee/README.md`]: 'Tiny',
}

async function fetchHub(input: unknown) {
  const answer = ANSWERS[String(input)]
  return new Response(answer, { status: answer === undefined ? 404 : 200 })
}

test('a pull waits for the person’s press, and shows where its turn stood', (t) =>
  inTurn(
    t,
    async ({ id, root, call, answering, steps }) => {
      const { error } = await call('add_model', { model: 'org/none' })
      assert.match(error?.line ?? '', /^Not pulled: org\/none isn’t on Hugging Face/)
      const want = { model: 'org/tiny' }
      const no = await answering('Not now', 'add_model', want)
      assert.deepEqual(
        [no.card.state, no.card.summary, no.ask?.for],
        [
          'done',
          'The person pressed “Not now”: nothing was pulled.',
          'for the experiment “Does rain cut sales?”',
        ],
      )
      const yes = await answering('Pull', 'add_model', want)
      assert.deepEqual(yes.card.data, { pulled: true, run: 1 })
      while (steps().length < 3) await wait(5)
      assert.ok(existsSync(join(root, 'models/tiny/card.json')))
      const texts = steps().map((step) => stepWords(step)?.text ?? '')
      assert.deepEqual(texts.slice(0, 2), ['You pressed Not now', 'You pressed Pull'])
      assert.match(texts[2] ?? '', /^Pulled org\/tiny from Hugging Face/)
      const again = await call('add_model', { ...want, experiment: id }, PRESS)
      assert.partialDeepStrictEqual(again.data, { pulled: false })
      assert.equal(steps().length, 3)
    },
    { fetch: fetchHub as typeof globalThis.fetch },
  ))
