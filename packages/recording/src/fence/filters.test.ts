import assert from 'node:assert/strict'
import { test } from 'node:test'
import { DEMO_ACCOUNTS } from './accounts.ts'
import { filterGhRead, filterGogList } from './filters.ts'

const ME = 'mira.solenbach@example.com'
const API = 'https://api.github.com/repos'

for (const [list, mine] of [
  [
    `EMAIL\tCLIENT\n${ME}\tdefault\neve@home\tdefault\n\nor eve@example.com`,
    `EMAIL\tCLIENT\n${ME}\tdefault\n`,
  ],
  ['eve@example.com\tdefault\n', ''],
  [`[{"email":"${ME}"},{"email":"eve@example.com"},"eve"]`, `[{"email":"${ME}"}]\n`],
  [
    ` {"tokens":[{"account":"eve"}],"accounts":[{"email":"${ME}","valid":true}],"n":2}`,
    `{"tokens":[],"accounts":[{"email":"${ME}","valid":true}],"n":2}\n`,
  ],
  ['{"accounts":[{"email":"eve@exam', ''],
] as const) {
  test(`Google’s sign-ins without others: ${list.slice(0, 30)}`, () => {
    assert.equal(filterGogList(list, DEMO_ACCOUNTS), mine)
    assert.equal(filterGogList(mine, DEMO_ACCOUNTS), mine, 'nothing more is taken out')
  })
}

const ORG = 'lumenfold-demo'
const repoOf = (owner: string) => ({ full_name: `${owner}/web`, owner: { login: owner } })

for (const [item, isInside] of [
  [repoOf(ORG), true],
  [repoOf('Lumenfold-Demo'), true],
  [repoOf('ada'), false],
  [{ ...repoOf(ORG), owner: { login: 'ada' } }, false],
  [{ id: 1 }, false],
  [{ repository_url: `${API}/${ORG}/web` }, true],
  [{ repository_url: `https://example.com/repos/${ORG}/web` }, false],
  [{ repository: { ...repoOf(ORG), url: `${API}/${ORG}/web` } }, true],
  [{ repository: { ...repoOf(ORG), url: `${API}/ada/web` } }, false],
  [{ ...repoOf(ORG), repository: 'ada/web' }, false],
  [{ ...repoOf(ORG), repository: null }, true],
] as const) {
  test(`${isInside ? 'inside' : 'outside'} the organisation: ${JSON.stringify(item)}`, () => {
    const out = JSON.stringify([item], undefined, 1)
    const filtered = isInside ? { out, dropped: 0 } : { out: '[]\n', dropped: 1 }
    assert.deepEqual(filterGhRead(['api', 'notifications'], out), filtered)
  })
}

const search = (...items: unknown[]) => ({ total_count: 9, items, more: true })

for (const [path, answer, filtered] of [
  ['search/issues', search(repoOf(ORG)), search(repoOf(ORG))],
  ['search/issues', search(repoOf(ORG), repoOf('ada')), { ...search(repoOf(ORG)), total_count: 1 }],
  ['search/issues', { message: 'No.' }, -1],
  ['user/repos', 'no list', -1],
  ['user/repos', repoOf('ada'), 1],
  ['user/repos', repoOf(ORG), repoOf(ORG)],
  [`repos/${ORG}/web/notifications`, [repoOf('ada')], []],
  [`repos/${ORG}/web/issues`, [repoOf('ada')], undefined],
  ['user', {}, undefined],
] as const) {
  test(`an answer of ${path}: ${JSON.stringify(answer)}`, () => {
    const { out, dropped } = filterGhRead(['api', path], JSON.stringify(answer)) ?? {}
    if (typeof filtered === 'number')
      assert.deepEqual({ out, dropped }, { out: '', dropped: filtered })
    else assert.deepEqual(out && JSON.parse(out), filtered)
  })
}
