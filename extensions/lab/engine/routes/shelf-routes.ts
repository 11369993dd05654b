import type { Door } from '#packages/engine'
import { readProject } from '../databases/project.ts'
import { shelfBody } from '../shelf/shelf-body.ts'
import { newFileName, windowedCard } from '../tools/windowed-tool.ts'
import { macLine, shelvesWhole } from '../views/computer.ts'
import { part } from './asked.ts'

/** This computer, the Shelf and what it leads to. */
export function shelfRoutes(door: Door) {
  door.get('/lab/computer', async (c) => c.json(await macLine()))
  door.get('/lab/shelf', async (c) => c.json(await shelfBody()))
  door.get('/lab/shelves', (c) => c.json(shelvesWhole()))
  door.get('/lab/projects', async (c) => c.json(await readProject(c.req.query('place') ?? '')))
  door.get('/lab/tools/:id', async (c) => c.json(await windowedCard(part(c, 'id'))))
  door.get('/lab/tools/:id/new', (c) => c.json({ name: newFileName(part(c, 'id')) }))
}
