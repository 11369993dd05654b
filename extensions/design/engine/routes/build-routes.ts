import { existsSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Context } from 'hono'
import { isRecord, present } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { shownPath } from '#packages/os'
import { asTarget, TARGET } from '#packages/parts/src/design/devices.ts'
import { briefText } from '../build/brief.ts'
import { buildNow, sayToBuild, stopBuild } from '../build/build-now.ts'
import { screensOn } from '../build/choice.ts'
import { buildIn } from '../build/last-place.ts'
import { ATTACHED, buildPictures } from '../build/pictures.ts'
import { readDesign } from '../folder/design-file.ts'
import { design } from '../store/design.ts'
import { dirOf, root } from '../store/folders.ts'
import { needReact, projectOf } from '../store/references.ts'
import { isReact } from '../store/rows.ts'
import { workOf } from '../task/work-of.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import { HELPERS } from '../who/ready-helpers.ts'
import { installed } from '../workspace/install.ts'
import { namedCodeProjects } from './design-routes.ts'
import { askedDesign, idIn, press, targetIn, targetList, textIf, textOf, themeOf } from './frame.ts'

/** Handing a design on: to Code, as files, and how a task of Design is getting on. */
export function buildRoutes(door: Door) {
  const one = '/design/projects/:id'
  door.post(`${one}/share/export`, async (c) => {
    const { id } = askedDesign(c)
    const body = await bodyOf(c)
    const as = body.as === 'html' || body.as === 'pdf' ? body.as : 'png'
    const input = {
      target: body.screen ? `${id}/${textOf(body.screen)}` : id,
      as,
      theme: themeOf(body.theme),
      on: asTarget(body.on) ?? targetIn(c),
    }
    const { summary: said, data } = await press('design.export', present(input))
    const { folder, files } = isRecord(data) ? data : {}
    return c.json({ said, folder, files })
  })

  door.get(`${one}/build`, async (c) => {
    const project = projectOf(idIn(c))
    return c.json(project ? await buildSheet(project) : null)
  })
  door.get(`${one}/brief`, async (c) => {
    const project = askedDesign(c)
    needReact(project)
    const pick = pickFrom(c.req.query())
    const pictures = await buildPictures(project, pick)
    return c.json({
      text: briefText(project, pick, pictures),
      pictures: pictures.map(({ n, name, target, part, file, hash }) =>
        present({
          n,
          name,
          target,
          part,
          src: `/design/files/${project.id}/build/${basename(file)}?v=${hash}`,
          attached: n <= ATTACHED,
        }),
      ),
    })
  })
  door.post(`${one}/build`, async (c) => {
    const body = await bodyOf(c)
    const { words: request, ...pick } = pickFrom(body)
    const helper = HELPERS.find((id) => id === body.helper)
    return c.json(await toCode(c, { ...pick, request, by: helper && { helper } }))
  })
  door.post(`${one}/code`, async (c) => c.json(await toCode(c, { open: true })))
  door.get(`${one}/build/now`, async (c) => c.json((await buildNow(askedDesign(c))) ?? null))
  door.post(`${one}/build/say`, async (c) => {
    const project = askedDesign(c)
    const { text } = await bodyOf(c)
    await sayToBuild(project, textOf(text))
    return c.json((await buildNow(again(project))) ?? null)
  })
  door.post(`${one}/build/stop`, async (c) => {
    const project = askedDesign(c)
    await stopBuild(project)
    return c.json((await buildNow(again(project))) ?? null)
  })

  door.get('/design/work/:task', async (c) =>
    c.json((await workOf(idIn(c, 'task'), targetIn(c))) ?? null),
  )
}

const again = (project: DesignProject) => design().projects.get(project.id) ?? project

/** What of a design is to be built, and where. */
function pickFrom(sent: Record<string, unknown>): BuildPick {
  const listIn = (value: unknown) =>
    Array.isArray(value) ? value.map(textOf) : textOf(value).split(',')
  const targets = targetList(listIn(sent.targets))
  const screens = listIn(sent.screens).filter(Boolean)
  return present<BuildPick>({
    targets: targets.length > 0 ? targets : undefined,
    screens: screens.length > 0 ? screens : undefined,
    in: textIf(sent.in) || undefined,
    words: textOf(sent.words ?? sent.request).trim() || undefined,
  })
}

async function toCode(c: Context, input: Record<string, unknown>) {
  const { id } = askedDesign(c)
  const {
    summary: said,
    open,
    data,
  } = await press('design.build', {
    project: id,
    ...present(input),
  })
  return present({ said, open, look: isRecord(data) ? data.look : undefined })
}

/** What the sheet “Build it” offers. */
async function buildSheet(project: DesignProject) {
  const { who } = design().e.models
  const hasCode = design().e.registry.get('code.project') !== undefined
  const why = !isReact(project)
    ? 'Make it a React app first.'
    : hasCode
      ? undefined
      : 'Code isn’t set up yet.'
  const dir = dirOf(project)
  const readable = isReact(project) && existsSync(join(dir, 'design.json'))
  const projects = readable && hasCode ? await namedCodeProjects() : []
  const lastId = readable ? buildIn(project) : undefined
  const last = projects.find(({ id }) => id === lastId)
  const helpers = who
    .helpers()
    .filter(({ id }) => HELPERS.some((known) => known === id))
    .map(({ id, name }) => ({ id, name, ready: who.helperState(id) === 'ready' }))
  const worker = who('code', 'changes')
  const usual = 'refused' in worker || worker.kind !== 'helper' ? undefined : worker.helper
  const folder = project.about?.folder
  return present({
    ready: !why,
    why,
    targets: readable
      ? readDesign(dir).targets.map((id) => {
          const { name, family } = TARGET[id]
          return { id, name, native: family !== 'web' }
        })
      : [],
    screens: readable
      ? screensOn(project).map(({ id, name, targets }) => ({ id, name, targets }))
      : [],
    projects,
    in: last?.id ?? 'here',
    helpers,
    helper: usual ?? helpers.find(({ ready }) => ready)?.id ?? null,
    install: !installed(root()),
    about: folder && shownPath(folder),
    last: lastId === 'here' ? 'the design itself' : last?.name,
    code: project.code,
  })
}
