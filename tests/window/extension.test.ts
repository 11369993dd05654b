import assert from 'node:assert/strict'
import { once } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { testWall } from '#packages/sandbox/test-wall.ts'
import { writeNotes } from '../fakes/notes.ts'
import { scratchHome } from '../scratch-home.ts'
import { openWindow } from './open-window.ts'

const noWall = process.platform === 'linux' && testWall()

const message = {
  id: 'page',
  service: 'slack',
  thread: 'page',
  place: '#web',
  from: { name: 'Ann' },
  text: 'Is the page up?',
}

test('the screen of an extension reaches nothing but its own, and asks before it sends', {
  skip: noWall,
}, async (t) => {
  const requests: unknown[] = []
  const outside = createServer((request) => requests.push(request.url))
  await new Promise<void>((listening) => outside.listen(0, '127.0.0.1', listening))
  t.after(() => outside.close())
  const { port } = outside.address() as AddressInfo

  const home = scratchHome()
  const messages = join(dirname(home), 'messages.json')
  const items = [{ ...message, at: Date.now() }]
  writeFileSync(messages, JSON.stringify({ connected: ['slack'], items }))
  writeNotes(join(home, 'extensions'))
  const ui = join(home, 'extensions/notes/ui')
  mkdirSync(ui)
  writeFileSync(join(ui, 'index.tsx'), notesScreen(`http://127.0.0.1:${port}/`))
  const { engine, page } = await openWindow(t, { home, env: { INBOX_FIXTURES: messages } })

  const { ask } = engine

  const { list } = await ask<{ list: { read: string }[] }>('POST /settings/installed/look')
  await ask('POST /settings/installed/notes/on', { read: list[0]?.read })
  await ask('POST /inbox/look')
  const isThere = ({ rows }: { rows: { id: string }[] }) => rows.length === 1
  const { rows } = await engine.when('/inbox/organize/new', isThere)

  await page.goto(`${engine.page}#/notes/${rows[0]?.id}`)
  const screen = page.frameLocator('iframe[title="Notes"]')
  await screen.getByText('Reached: nothing').waitFor()
  assert.deepEqual(requests, [])

  await screen.getByRole('button', { name: 'Answer' }).click()
  const card = page.getByRole('group', { name: 'Send a reply as you' })
  await card.getByText('It is up.').waitFor()
  // A card that has just come takes no press.
  await page.waitForTimeout(300)
  await card.getByRole('button', { name: 'Don’t send' }).click()
  await screen.getByText('Not sent').waitFor()
  assert.deepEqual(await ask('GET /asks'), [])

  await screen.getByRole('link', { name: 'almanac' }).click()
  const leaving = page.getByRole('dialog', { name: 'Open this page?' })
  assert.deepEqual(requests, [])
  const request = once(outside, 'request')
  await leaving.waitFor()
  await page.waitForTimeout(300)
  await leaving.getByRole('link', { name: 'Open it' }).click()
  await request
  assert.deepEqual(requests, ['/almanac'])

  for (let count = 0; count < 3; count++) {
    await screen.getByRole('button', { name: 'Answer' }).click()
  }
  await engine.when<unknown[]>('/asks', ({ length }) => length === 3)
  await screen.getByRole('button', { name: 'List' }).click()
  await screen.getByText('Listed').waitFor()

  await card.getByText('for the extension “Notes”').waitFor()
  const words = card.getByRole('textbox')
  while (!(await words.isVisible())) {
    // A busy computer may draw the card so late that it takes no press yet.
    await page.waitForTimeout(300)
    await card.getByRole('button', { name: 'Change it' }).click({ timeout: 10_000 })
    await words.waitFor({ timeout: 5_000 }).catch(() => {})
  }
  await words.fill('Is')
  await screen.getByText('Reached').evaluate(() => {
    setInterval(() => document.querySelector('a')?.focus(), 10)
  })
  const closed = page.getByText('Notes took the keyboard while you were writing, and was closed.')
  await closed.waitFor()
  await page.keyboard.type(' it?')
  assert.equal(await words.inputValue(), 'Is it?')

  await page.getByRole('button', { name: 'Try again' }).click()
  // On a busy computer the first press in the new frame may come before the frame hears it.
  const hasMoved = () => page.waitForURL(/#\/notes\/\d{3,}$/, { timeout: 10_000 })
  await screen.getByRole('button', { name: 'Wander' }).click()
  await hasMoved().catch(async () => {
    await screen.getByRole('button', { name: 'Wander' }).click()
    await hasMoved()
  })
  await page.getByRole('link', { name: 'Logs' }).click()
  await page.getByRole('region', { name: 'Logs' }).waitFor()
})

function notesScreen(outside: string) {
  return `
    import { useEffect, useState } from 'react'
    import { Btn } from '@tessary/ui'

    const WAYS = {
      window: () => parent.document.title,
      storage: () => sessionStorage.length,
      network: () => fetch('${outside}fetch'),
      picture: () => new Promise((loaded, failed) => {
        Object.assign(new Image(), { onload: loaded, onerror: failed, src: '${outside}picture' })
      }),
      peer: () => new RTCPeerConnection(),
    }

    export default function Notes({ route, call, go }) {
      const [reached, setReached] = useState()
      const [line, setLine] = useState('')
      useEffect(() => {
        const tries = Object.entries(WAYS).map(async ([name, way]) => (await way(), name))
        Promise.allSettled(tries).then((ends) =>
          setReached(ends.flatMap(({ value }) => value ?? []).join() || 'nothing'))
      }, [])
      async function answer() {
        const { state } = await call('inbox.reply', { item: route, text: 'It is up.' })
        setLine(state === 'done' ? 'Sent' : 'Not sent')
      }
      function wander() {
        let steps = 0
        setInterval(() => go(String(steps++)), 5)
      }
      async function list() {
        setLine((await call('notes.list_notes')).summary)
      }
      return <><Btn onClick={answer}>Answer</Btn><Btn onClick={list}>List</Btn>
        <Btn onClick={wander}>Wander</Btn><p>Reached: {reached}</p><p>{line}</p>
        <a href="${outside}almanac">almanac</a></>
    }`
}
