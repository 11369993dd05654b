/*
 * Runs the Hugging Face functions against a played service and checks their summaries, their data
 * and the requests they send. Most tests build a service from fixed answers, hand it to
 * `testConnector` and call a function by name. The recorded requests then show what was asked, or
 * that nothing was.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'
import { client } from './client/index.ts'
import type { HubItem } from './hub/item.ts'

const FOLDER = import.meta.dirname

connectorSuite(FOLDER, {
  read: {
    fn: 'huggingface.model',
    input: { name: 'ada/tea' },
    what: 'The model ada/tea',
    open: true,
  },
})

/** Answers each path with its JSON, and all others with 404. */
function playedHub(answers: Record<string, unknown>) {
  // Only the path is compared, so one table serves different hosts and queries. A test that cares
  // about the query has to look at the URL itself.
  return ({ url }: Request) => {
    const { pathname } = new URL(url)
    return pathname in answers
      ? Response.json(answers[pathname])
      : new Response('', { status: 404 })
  }
}

test('a dataset comes with the first rows of a split', async (t) => {
  // The test split comes first and train occurs twice, so the result shows that train is preferred
  // over the first entry and that the summary names each split once.
  const splits = [
    { config: 'a', split: 'test' },
    { config: 'a', split: 'train' },
    { config: 'b', split: 'train' },
  ]
  const hub = playedHub({
    '/api/datasets/ada/tea': { id: 'ada/tea', downloads: 7, description: 'x'.repeat(1_001) },
    '/splits': { splits },
    '/first-rows': { rows: Array.from({ length: 12 }, (_, row) => ({ row })) },
    '/api/datasets/old': { id: 'old' },
  })
  // Only the requests for splits and rows carry `dataset=` in their query. The old dataset is
  // therefore still described by the Hub, while looking into it fails.
  const service = (request: Request) =>
    request.url.includes('dataset=old') ? new Response('', { status: 500 }) : hub(request)
  const { call, requests } = await testConnector(t, FOLDER, { service })

  const { summary, data } = await call('huggingface.dataset', { name: 'ada/tea' })
  assert.equal(summary, 'ada/tea: test, train, 7 downloads')
  // Both limits are passed on purpose: 1,001 letters are cut to 1,000, and 12 rows to 10. Likes
  // are not in the answer and become 0.
  assert.deepEqual(data, {
    name: 'ada/tea',
    downloads: 7,
    likes: 0,
    about: 'x'.repeat(1_000),
    splits,
    rows: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9],
    link: 'https://huggingface.co/datasets/ada/tea',
  })
  await call('huggingface.dataset', { name: 'ada/tea', split: 'test' })
  // Requests without a `split` parameter give null and drop out through the empty list, which
  // leaves one entry for each read of first rows.
  const splitsRead = requests.flatMap(({ url }) => new URL(url).searchParams.get('split') ?? [])
  assert.deepEqual(splitsRead, ['train', 'test'])

  // The failed splits request is caught, so the call still succeeds, with no split names in the
  // summary.
  const old = await call('huggingface.dataset', { name: 'old' })
  assert.equal(old.summary, 'old: 0 downloads')
})

test('a model is what it does, its files and how much it is used', async (t) => {
  const siblings = Array.from({ length: 50 }, (_, n) => ({ rfilename: `${n}.bin` }))
  const service = playedHub({
    '/api/models/ada/tea': {
      id: 'ada/tea',
      downloads: 7,
      likes: 2,
      pipeline_tag: 'text-generation',
      gated: 'manual',
      cardData: { license: 'mit' },
      siblings,
    },
  })
  const { call } = await testConnector(t, FOLDER, { service })
  const { summary, data } = await call('huggingface.model', { name: 'ada/tea' })
  assert.equal(summary, 'ada/tea, text-generation: 7 downloads')
  // Files are taken out first, because only their number matters: 50 are offered and 40 kept.
  const { files, ...rest } = data as { files: string[] }
  assert.equal(files.length, 40)
  // The answer has no library name, and strict equality tells a missing key from an undefined one,
  // so `library` must be absent. `gated` turns from the word into true.
  assert.deepEqual(rest, {
    name: 'ada/tea',
    task: 'text-generation',
    license: 'mit',
    downloads: 7,
    likes: 2,
    gated: true,
    link: 'https://huggingface.co/ada/tea',
  })
})

test('a search that finds nothing goes on with the words that say something', async (t) => {
  // One and three are small, two is large and four has no size tag, which covers both the filter
  // and the words for an unknown size.
  const items: HubItem[] = [
    { id: 'tea-1', tags: ['size_categories:n<1K'], lastModified: '1970-01-01T00:00:01Z' },
    { id: 'tea-2', tags: ['size_categories:1M<n<10M'] },
    { id: 'tea-3', tags: ['size_categories:1K<n<10K'] },
    { id: 'tea-4' },
  ]
  const { call, requests } = await testConnector(t, FOLDER, {
    // Only the exact search “tea” finds anything, so a longer phrase has to be reduced to it
    // first.
    service: ({ url }) =>
      Response.json(new URL(url).searchParams.get('search') === 'tea' ? items : []),
  })
  const search = async (input: object) => {
    const requestsBefore = requests.length
    const { summary, data } = await call('huggingface.search', { kind: 'dataset', ...input })
    // `requests` grows over the whole test, so only those added by this call are looked at.
    const limits = requests
      .slice(requestsBefore)
      .map(({ url }) => new URL(url).searchParams.get('limit'))
    return { summary, limits, found: data as { size: string }[] }
  }

  // “a”, “Dataset” and “of” are filler in any case, which leaves “tea” for a second request. Both
  // ask for 100 because a size is filtered afterwards; of the two small ones, `count` keeps the
  // first.
  assert.deepEqual(await search({ words: 'a Dataset of tea', size: 'small', count: 1 }), {
    summary: 'Found 1 small dataset for “tea” (nothing is named “a Dataset of tea”)',
    limits: ['100', '100'],
    found: [
      {
        name: 'tea-1',
        downloads: 0,
        likes: 0,
        size: 'under 1K rows',
        at: 1_000,
        link: 'https://huggingface.co/datasets/tea-1',
      },
    ],
  })
  // Without a size the limit is the default count of 10, and a first search that finds something
  // is not repeated.
  const { summary, limits, found } = await search({ words: 'tea' })
  assert.deepEqual({ summary, limits }, { summary: 'Found 4 datasets for “tea”', limits: ['10'] })
  assert.equal(found[3]?.size, 'not said')
  // Both words are filler, so nothing is left to search for and no second request follows.
  assert.deepEqual(await search({ words: 'the best' }), {
    summary: 'No datasets for “the best”',
    limits: ['10'],
    found: [],
  })
})

test('a name that would lead elsewhere is refused before anything is asked', async (t) => {
  const { call, requests } = await testConnector(t, FOLDER)
  // These cover dots alone in either part, one slash too many, and characters that would end or
  // break a path.
  for (const name of ['..', '../x', 'ada/..', 'a/b/c', 'a?b', 'a b']) {
    await assert.rejects(call('huggingface.model', { name }), {
      line: 'huggingface.model: name is a Hub name like owner/name.',
    })
  }
  assert.equal(requests.length, 0)
})

test('the Hub is asked once whose account it is', async (t) => {
  const service = playedHub({ '/api/whoami-v2': { name: 'ada', fullname: 'Ada' } })
  const { e, requests } = await testConnector(t, FOLDER, { service })
  // The second round must give the same line without another request.
  for (const _ of [1, 2]) assert.equal(await inEngine(e, client.identity), 'ada · Ada')
  assert.equal(requests.length, 1)
})

test('a dataset’s old name leads to its rows too', async (t) => {
  const hub = playedHub({
    '/api/datasets/squad': { id: 'rajpurkar/squad' },
    '/splits': { splits: [{ config: 'a', split: 'train' }] },
    '/first-rows': { rows: [{ row: 1 }] },
  })
  // The rows service refuses the old name. The call succeeds only if it uses the `id` from the
  // Hub's answer, which is encoded as `rajpurkar%2Fsquad` and so does not match here.
  const service = (request: Request) =>
    request.url.includes('dataset=squad') ? new Response('', { status: 404 }) : hub(request)
  const { call } = await testConnector(t, FOLDER, { service })
  const { data } = await call('huggingface.dataset', { name: 'squad' })
  assert.deepEqual((data as { rows: unknown[] }).rows, [1])
})

test('with an expired key what is public is still read, and the account says so', async (t) => {
  const hub = playedHub({ '/api/datasets/tea': { id: 'tea' } })
  // Any request with a key is refused, so the dataset can only come from one sent without it.
  const service = (request: Request) =>
    request.headers.has('authorization') ? new Response('', { status: 401 }) : hub(request)
  const { call, services } = await testConnector(t, FOLDER, { service })
  assert.equal((await call('huggingface.dataset', { name: 'tea' })).state, 'done')
  // Reading in spite of the refusal must not hide it: the account is still marked as failed.
  assert.equal(services.accounts('huggingface')[0]?.failed, true)
})
