import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test } from 'node:test'
import type { EngineEvent, Thing } from '#packages/contracts'
import { defineStorage, openStore } from '#packages/store'
import { things } from './things.ts'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'things-'))
})
afterEach(() => rmSync(home, { recursive: true }))

function thing(id: string, more: Partial<Thing> = {}): Thing {
  const app = id.split(':')[0] ?? ''
  return {
    id,
    app,
    kind: 'image',
    title: id,
    open: `#/${id}`,
    at: 1_700_000_000_000,
    spaces: [],
    ...more,
  }
}

function inMemory() {
  const emitted: EngineEvent[] = []
  const log: string[] = []
  const bus = { emit: (event: EngineEvent) => emitted.push(event) }
  const store = openStore({ memory: true })
  return { emitted, log, registry: things(store, bus, { log: (line) => log.push(line) }) }
}

/** One life of an engine with two apps; answers what `use` gives, and what was logged. */
function life<T>(
  lists: Record<'studio' | 'design', () => Thing[]>,
  use: (registry: ReturnType<typeof things>) => T,
) {
  const log: string[] = []
  const store = openStore({ home })
  try {
    const registry = things(store, { emit() {} }, { log: (line) => log.push(line) })
    for (const id of ['studio', 'design'] as const) {
      store.open(defineStorage({ id, kind: 'extension', things: lists[id] }))
    }
    return { used: use(registry), log }
  } finally {
    store.close()
  }
}

const ids = (registry: ReturnType<typeof things>) => registry.recent().map(({ id }) => id)

test('apps are asked for their things until each has answered, whatever happens between', () => {
  const asked: string[] = []
  const works = (id: string) => () => {
    asked.push(id)
    return [thing(id)]
  }
  const fails = () => {
    asked.push('failing')
    throw new Error('no disk')
  }

  life({ studio: works('studio:1'), design: works('design:1') }, () => 'nobody asks for a thing')
  assert.deepEqual(asked.splice(0), [])

  const cut = life({ studio: fails, design: works('design:1') }, (registry) => {
    registry.add(thing('design:2'))
    return ids(registry)
  })
  assert.deepEqual(cut.used, ['design:2', 'design:1'])
  assert.deepEqual(cut.log, ['things: studio couldn’t list its things: no disk'])
  assert.deepEqual(asked.splice(0), ['failing', 'design:1'])

  const mended = life({ studio: works('studio:1'), design: works('design:1') }, ids)
  assert.deepEqual(mended.used, ['studio:1', 'design:2', 'design:1'])
  assert.deepEqual(asked.splice(0), ['studio:1'])

  assert.equal(life({ studio: fails, design: fails }, ids).used.length, 3)
  assert.deepEqual(asked, [])

  rmSync(join(home, 'index.db'))
  assert.deepEqual(life({ studio: works('studio:1'), design: works('design:1') }, ids).used, [
    'design:1',
    'studio:1',
  ])
})

test('an app lists its things again when its own index was rebuilt', () => {
  let records = ['studio:1', 'studio:2']
  const start = (cols: string[]) => {
    const store = openStore({ home })
    store.open(
      defineStorage({
        id: 'studio',
        kind: 'extension',
        index: { studio: { cols } },
        things: () => records.map((id) => thing(id)),
      }),
    )
    const listedIds = ids(things(store, { emit() {} }))
    store.close()
    return listedIds
  }
  assert.deepEqual(start([]), ['studio:2', 'studio:1'])
  records = ['studio:3']
  assert.deepEqual(start([]), ['studio:2', 'studio:1'])
  assert.deepEqual(start(['kind']), ['studio:3'])
})

test('a thing stays when its app fails to delete what it stands for', async () => {
  const { emitted, registry } = inMemory()
  registry.addAll([thing('studio:1'), thing('studio:2')])
  emitted.length = 0
  const deleted: string[] = []
  registry.onDelete('studio', async ({ id }) => {
    if (id === 'studio:1') throw new Error('it is in use')
    deleted.push(id)
  })

  await assert.rejects(registry.remove('studio:1', true), /it is in use/)
  assert.equal(registry.get('studio:1')?.title, 'studio:1')
  await registry.remove('studio:2', true)
  await registry.remove('studio:2', true)
  await registry.remove('studio:1')
  assert.deepEqual(deleted, ['studio:2'])
  assert.deepEqual(registry.recent(), [])
  assert.deepEqual(
    emitted.map((event) => 'id' in event && event.id),
    ['studio:2', 'studio:1'],
  )
})

test('a thing is handed to an app with the spaces that claim it', async () => {
  const { registry, log } = inMemory()
  registry.add(thing('studio:1', { spaces: ['stale'] }))
  registry.spacesOf.of = () => assert.fail('no spaces yet')
  assert.deepEqual(registry.get('studio:1')?.spaces, [])
  assert.deepEqual(log, ['things: the spaces of studio:1 couldn’t be told: no spaces yet'])
  registry.spacesOf.of = (id) => [`${id} is in here`]
  registry.onUse('lab', ({ spaces }, body) => ({ said: `${spaces} ${body}` }))

  const used = await registry.use('studio:1', 'lab', 'now')
  assert.deepEqual(used, { said: 'studio:1 is in here now' })
  assert.deepEqual(await registry.use('studio:1', 'code'), { said: 'code can’t take this yet.' })
  assert.equal(await registry.use('studio:2', 'lab'), undefined)
  assert.deepEqual(await registry.hand(thing('inbox:1'), 'lab', 'too'), { said: ' too' })
})

test('things are named with or without their app, and what is none is told', () => {
  const { registry } = inMemory()
  registry.addAll([thing('inbox:m-1'), thing('studio:1')])
  const { things, missing } = registry.named(['m-1', 'inbox:m-1', 'studio:1', 'm-2', 'lab:1'])
  assert.deepEqual(
    things.map(({ id }) => id),
    ['inbox:m-1', 'studio:1'],
  )
  assert.deepEqual(missing, ['m-2', 'lab:1'])
})

test('lists are cut to the latest, and all of one app can be had', () => {
  const { registry } = inMemory()
  const many = Array.from({ length: 1200 }, (_, n) =>
    thing(`studio:${n}`, { at: 1_700_000_000_000 + n }),
  )
  registry.addAll([...many, thing('lab:1', { at: 1_800_000_000_000 })])
  assert.equal(registry.byApp('studio').length, 1000)
  assert.equal(registry.byApp('studio')[0]?.id, 'studio:1199')
  assert.equal(registry.byApp('studio', -1).length, 1200)
  assert.deepEqual(
    registry.recent(1_700_000_001_198, 2).map(({ id }) => id),
    ['lab:1', 'studio:1199'],
  )

  // Files may be older than times of thirteen digits.
  registry.add(thing('lab:old', { at: Date.UTC(1999, 0) }))
  assert.equal(registry.recent()[0]?.id, 'lab:1')
  assert.equal(registry.byApp('lab').at(-1)?.id, 'lab:old')
  assert.equal(registry.recent(Date.UTC(2020), -1).length, 1201)
})
