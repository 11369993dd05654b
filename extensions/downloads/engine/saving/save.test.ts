import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { badInput, type FunctionContext, type Problem } from '#packages/contracts'
import { inEngine, PRESS } from '#packages/engine'
import { TEA } from '../records/sample-record.ts'
import { downloads } from '../state/downloads.ts'
import { appAtHome, play } from '../state/test-site.ts'
import type { SaveInput } from '../types/calls.ts'
import type { PageInfo } from '../types/info.ts'
import { save } from './save.ts'

const VIDEO: PageInfo = {
  id: 'tea',
  title: 'Tea',
  extractor_key: 'Youtube',
  duration: 10,
  subtitles: { de: [], en: [] },
  formats: [
    { url: 'v', height: 1076, vcodec: 'avc1', acodec: 'none', ext: 'mp4', filesize: 900 },
    { url: 's', vcodec: 'none', acodec: 'mp4a', ext: 'm4a', filesize: 100 },
  ],
}

const PDF: PageInfo = { id: 'a', title: 'a', direct: true, ext: 'pdf', filesize: 5, url: 'a.pdf' }

function talks(count: number): PageInfo {
  const entries = Array.from({ length: count }, () => VIDEO)
  return { ...VIDEO, _type: 'playlist', title: 'Talks', playlist_count: count, entries }
}

const PODCAST: PageInfo = {
  ...talks(3),
  id: 'talks',
  extractor_key: 'Generic',
  entries: [{ ...PDF, ext: 'mp3' }],
}

/** Saves what the downloader tells, as somebody other than the person unless `user` says so. */
async function saveOf(
  t: TestContext,
  info: PageInfo,
  input: Partial<SaveInput>,
  { user = false, answer = 'no' } = {},
) {
  play(t, `cat <<'JSON'\n${JSON.stringify(info)}\nJSON`)
  const { e } = await appAtHome(t)
  const asks: string[] = []
  const steps: string[] = []
  const ctx = {
    caller: { origin: 'chat', user },
    run: {
      id: 'r-1',
      stopped: () => false,
      step: () => ({ done: (text: string) => steps.push(text), failed: () => {} }),
    },
    ask: async ({ title, sub }: { title: string; sub: string }) => {
      asks.push(`${title} ${sub}`)
      return { value: answer, label: '' }
    },
  } as unknown as FunctionContext
  return inEngine(e, async () => {
    const link = 'https://203.0.113.7/tea'
    const { row } = await save({ link, as: 'video', ...input }, ctx)
    return { row, asks, steps }
  })
}

for (const [info, input, fields, why] of [
  [VIDEO, {}, { kind: 'video', choice: '1080p', quality: '1080p', px: null, bytes: 1000 }, 'best'],
  [VIDEO, { quality: '1080p' }, { choice: '1080p', px: 1080 }, '1076 pixels are 1080'],
  [
    VIDEO,
    { as: 'sound' },
    { kind: 'sound', choice: 'sound', soundExt: 'm4a', bytes: 100 },
    'sound',
  ],
  [
    VIDEO,
    { as: 'subtitles', language: 'de' },
    { kind: 'subtitles', language: 'de', bytes: 0 },
    'words',
  ],
  [PDF, { quality: '720p' }, { kind: 'file', choice: 'file', direct: 'pdf', bytes: 5 }, 'a file'],
  [
    talks(50),
    { playlist: true },
    { title: 'Talks', items: 50, playlist: true, seconds: 500 },
    'a list',
  ],
  [
    PODCAST,
    { playlist: true },
    { key: 'generic:talks https://203.0.113.7/tea', kind: 'sound', items: 3, playlist: true },
    'a podcast’s list',
  ],
] as const) {
  test(`a save notes what it will download: ${why}`, async (t) => {
    const { row, asks } = await saveOf(t, info, input)
    assert.deepEqual({ ...row, ...fields }, row)
    assert.deepEqual(asks, [])
  })
}

for (const [info, input, line] of [
  [VIDEO, { as: 'pictures' }, 'Downloads can’t save the pictures of a post yet.'],
  [PDF, { as: 'subtitles' }, 'This link has no subtitles.'],
  [{ ...VIDEO, subtitles: {} }, { as: 'subtitles' }, 'This video has no subtitles.'],
  [{ ...VIDEO, is_live: true }, {}, 'It’s live now.'],
  [
    VIDEO,
    { link: 'x.com/tea' },
    'Reading a person’s page on X needs a sign-in, which Downloads doesn’t do.',
  ],
  [VIDEO, { link: 'http://127.0.0.1/tea' }, 'This link leads into your own network.'],
  [talks(51), { playlist: true }, badInput('Not saved: you said no.').line],
] as const) {
  test(`a save is refused: ${line}`, (t) =>
    assert.rejects(saveOf(t, info, input), (error: Problem) => error.line === line))
}

test('a large playlist is asked about, but not when the person saves it', async (t) => {
  const ask = 'Save all 51 videos of “Talks”? About 51 KB, into Your work.'
  const list = { playlist: true }
  assert.deepEqual((await saveOf(t, talks(51), list, { answer: 'yes' })).asks, [ask])
  assert.deepEqual((await saveOf(t, talks(51), list, { user: true })).asks, [])
})

test('what a failed save tells holds no key of its link', async (t) => {
  play(t, 'echo "ERROR: https://ada:secret@a.de/tea?key=secret is cold" >&2; exit 1')
  const { e } = await appAtHome(t)
  const save = e.dispatch('downloads.save', { link: 'https://203.0.113.7/tea?key=secret' }, PRESS)
  await assert.rejects(save, { detail: 'https://a.de/tea is cold' })
})

test('a save that is stopped while it reads the link downloads nothing', async (t) => {
  play(t, `sleep 0.3; cat <<'JSON'\n${JSON.stringify(VIDEO)}\nJSON`)
  const { e } = await appAtHome(t)
  const save = e.dispatch('downloads.save', { link: 'https://203.0.113.7/tea' }, PRESS)
  const stop = async () => {
    while (e.runs.open().length === 0) await wait(5)
    for (const { id } of e.runs.open()) e.runs.stop(id)
  }
  await Promise.all([assert.rejects(save, { line: 'Stopped before it began.' }), stop()])
  assert.deepEqual(
    inEngine(e, () => downloads().rows.all()),
    [],
  )
})

test('two presses at once begin one download', async (t) => {
  play(
    t,
    `case "$*" in *" -J "*) ;; *) sleep 5 ;; esac; cat <<'JSON'\n${JSON.stringify(VIDEO)}\nJSON`,
  )
  const { e } = await appAtHome(t)
  const press = () => e.dispatch('downloads.save', { link: 'https://203.0.113.7/tea' }, PRESS)
  const cards = await Promise.all([press(), press()])
  const [first, second] = cards.map(({ data }) => (data as { download: string }).download)
  assert.equal(first, second)
  assert.equal(cards[1]?.summary, '“Tea” is downloading.')
})

test('subtitles in another language are saved too', async (t) => {
  play(t, `cat <<'JSON'\n${JSON.stringify(VIDEO)}\nJSON`)
  const { e } = await appAtHome(t)
  const words = { key: 'youtube tea', kind: 'subtitles', choice: 'subtitles' } as const
  inEngine(e, () => downloads().rows.put({ ...TEA, ...words, language: 'de' }))
  const link = 'https://203.0.113.7/tea'
  for (const [language, already] of [
    ['de', true],
    ['en', undefined],
  ] as const) {
    const { data } = await e.dispatch('downloads.save', { link, as: 'subtitles', language }, PRESS)
    assert.equal((data as { already?: true }).already, already)
  }
})
