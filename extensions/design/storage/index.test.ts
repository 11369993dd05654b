import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openStore } from '#packages/store'
import type { DesignProject } from '../engine/types/project.ts'
import type { ScreenRow } from '../engine/types/rows.ts'
import { storage } from './index.ts'

test('designs and their screens are listed again from their rows', (t) => {
  const store = openStore({ memory: true })
  t.after(() => store.close())
  const { data } = store.open(storage)
  const madeFor = { app: 'chat', label: 'Made for Chat' }
  const shop: DesignProject = {
    id: 'pr-1',
    name: 'Shop',
    dir: 'Shop',
    kind: 'react',
    from: 'words',
    drawnBy: 'builtin',
    size: 'desktop',
    created: 5,
    at: 9,
    version: 1,
    madeFor,
  }
  const home: ScreenRow = {
    id: 'pr-1/home',
    project: 'pr-1',
    screen: 'home',
    file: 'src/screens/Home.tsx',
    name: 'Home',
    about: '',
    order: 0,
    state: 'review',
    sizes: ['desktop'],
    version: 1,
    at: 7,
  }
  data.design_projects.put(shop)
  // In the bin, with its screen.
  data.design_projects.put({ ...shop, id: 'pr-2', deleted: 8 })
  data.design_screens.put(home)
  data.design_screens.put({ ...home, id: 'pr-1/old', screen: 'old', deleted: true })
  data.design_screens.put({ ...home, id: 'pr-2/home', project: 'pr-2' })

  assert.deepEqual(storage.things?.(store.open(storage)), [
    {
      id: 'design:pr-1',
      app: 'design',
      kind: 'project',
      title: 'Shop',
      open: '#/design/pr-1',
      at: 5,
      from: madeFor,
      spaces: [],
    },
    {
      id: 'design:pg-1-home',
      app: 'design',
      kind: 'page',
      title: 'Home',
      open: '#/design/pr-1/canvas/home',
      at: 7,
      within: 'design:pr-1',
      spaces: [],
    },
  ])
})
