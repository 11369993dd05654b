import assert from 'node:assert/strict'
import { delimiter } from 'node:path'
import { test } from 'node:test'
import { playedGh } from './fakes/gh.ts'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

interface Row {
  id: string
  title: string
}

test('a review is asked through gh, given from the Inbox, and the pull request merged', async (t) => {
  const at = new Date(Date.now() - 3_600_000).toISOString()
  const url = 'https://api.github.com/repos/acme/web/pulls/7'
  const repository = { full_name: 'acme/web' }
  const subject = { title: 'Tea', type: 'PullRequest', url, latest_comment_url: url }
  const pull = { number: 7, title: 'Tea', state: 'open', user: { login: 'grace' }, created_at: at }
  const gh = playedGh(t, {
    notifications: [{ id: '1', reason: 'review_requested', updated_at: at, repository, subject }],
    'search/issues': [],
    'repos/acme/web': {},
    'repos/acme/web/pulls/7': { ...pull, requested_reviewers: [{ login: 'ada' }] },
    'repos/acme/web/issues/7': { ...pull, pull_request: {} },
    'repos/acme/web/issues/7/timeline': [],
    'POST repos/acme/web/pulls/7/reviews': {},
    'PUT repos/acme/web/pulls/7/merge': { sha: '1234567' },
  })
  const PATH = [gh.folder, process.env.PATH].join(delimiter)
  const { ask } = await startEngine(t, scratchHome(), { PATH })
  await ask('POST', '/services/github/connect', { way: 'gh' })

  await ask('POST', '/inbox/look')
  const rows = async () => (await ask<{ rows: Row[] }>('GET', '/inbox/organize/new')).body.rows
  let found: Row[] = []
  for (let tries = 0; !found.length && tries < 2_000; tries++) {
    await new Promise((resolve) => setTimeout(resolve, 25))
    found = await rows()
  }
  assert.deepEqual(
    found.map(({ title }) => title),
    ['#7 Tea'],
  )

  const press = (name: string) =>
    ask('POST', `/inbox/organize/items/${found[0]?.id}/press`, { press: name })
  assert.equal((await press('approve')).body.said, 'Approved #7 in acme/web')
  assert.equal((await press('merge')).body.said, 'Merged #7 in acme/web')
  assert.deepEqual(gh.sent(), [
    { to: 'POST repos/acme/web/pulls/7/reviews', body: { event: 'APPROVE' } },
    { to: 'PUT repos/acme/web/pulls/7/merge', body: { merge_method: 'merge' } },
  ])
  assert.deepEqual(await rows(), [], 'what is merged is done')
})
