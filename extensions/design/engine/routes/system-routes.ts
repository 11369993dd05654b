import { isAbsolute } from 'node:path'
import type { Context } from 'hono'
import { badInput, isRecord, present, TessaryError, usd } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import {
  asTarget,
  namesOf,
  TARGET,
  TARGETS,
  type TargetId,
} from '#packages/parts/src/design/devices.ts'
import { brands } from '../brands/brands.ts'
import { addDropped, describe, takeOut } from '../edits/assets.ts'
import { setDirection } from '../edits/direction.ts'
import { addFromLibrary } from '../edits/from-apps.ts'
import { assetShape } from '../edits/make-asset.ts'
import { setTargets } from '../edits/set-targets.ts'
import { readDesign } from '../folder/design-file.ts'
import { searchGoogle } from '../fonts/google-fonts.ts'
import { type BrandInput, brandIn } from '../press/brand-in.ts'
import { contentIn } from '../press/content-in.ts'
import { editIn } from '../press/edit-in.ts'
import { fontsIn } from '../press/fonts-in.ts'
import { iconsIn } from '../press/icons-in.ts'
import { filesIn, type SentFile } from '../press/sent-files.ts'
import { studioPrice } from '../press/studio-price.ts'
import { tokensIn } from '../press/tokens-in.ts'
import { OWN_SET } from '../scaffold/icon-refs.ts'
import { ownIcons } from '../scaffold/own-icons.ts'
import { design } from '../store/design.ts'
import { cacheRoot, dirOf } from '../store/folders.ts'
import { needReact, projectOf } from '../store/references.ts'
import { screensOf } from '../store/rows.ts'
import { search } from '../system/icon-search.ts'
import { sets, svgOf } from '../system/icon-sets.ts'
import { act, askedDesign, idIn, listOf, out, targetList, textIf, textOf, write } from './frame.ts'

const MOST_FILES = 100
const MOST_ICONS = 400

/** What a design’s screens share: colours, fonts, icons, assets, content, targets, brands. */
export function systemRoutes(door: Door) {
  const one = '/design/projects/:id'

  door.post(`${one}/tokens`, async (c) => {
    const { name, token, light, value, dark } = await bodyOf(c)
    const values = { light: textIf(light ?? value), dark: textIf(dark) }
    const input = { name: textOf(name ?? token), ...values }
    return write(c, ({ id }) => tokensIn(present({ project: id, ...input })))
  })
  door.post(`${one}/contrast/fix`, async (c) => {
    const { name, theme, value } = await bodyOf(c)
    const input = { name: textOf(name), [theme === 'dark' ? 'dark' : 'light']: textOf(value) }
    return write(c, ({ id }) => tokensIn({ project: id, ...input }))
  })
  door.post(`${one}/edit`, async (c) => {
    const { at, field, prop, value } = await bodyOf(c)
    if (typeof value !== 'string' && typeof value !== 'number' && typeof value !== 'boolean') {
      throw badInput('That change says nothing.', { fix: 'Send what it becomes as its value.' })
    }
    const edit = {
      at: textOf(at),
      field: field === 'prop' ? ('prop' as const) : ('words' as const),
      prop: textIf(prop),
      value,
    }
    return write(c, ({ id }) => editIn(present({ project: id, ...edit })))
  })

  door.post(`${one}/icons`, async (c) => {
    const { sets } = await bodyOf(c)
    const picked = listOf(sets).map(textOf)
    const input = { action: 'pick' as const, sets: picked.filter((set) => set !== OWN_SET) }
    return write(c, ({ id }) => iconsIn({ project: id, ...input }))
  })
  door.post(`${one}/icons/add`, async (c) => {
    const { files } = await bodyOf(c)
    const icons = listOf(files)
      .filter(isRecord)
      .map(({ name, svg }) => ({ name: textOf(name), svg: textOf(svg) }))
    return write(c, ({ id }) => iconsIn({ project: id, action: 'add', files: icons }))
  })
  door.get('/design/icons', (c) => c.json(iconsFor(c)))

  door.post(`${one}/fonts/add`, async (c) => {
    const body = await bodyOf(c)
    const family = textIf(body.family)
    const added = family ? { family } : { files: sentFiles(body) }
    return write(c, ({ id }) => fontsIn({ project: id, action: 'add', ...added }))
  })
  door.post(`${one}/fonts/google`, async (c) => {
    const { family } = await bodyOf(c)
    return write(c, ({ id }) => fontsIn({ project: id, action: 'google', family: textOf(family) }))
  })
  door.post(`${one}/fonts/remove`, async (c) => {
    const { family } = await bodyOf(c)
    return write(c, ({ id }) => fontsIn({ project: id, action: 'remove', family: textOf(family) }))
  })
  door.post(`${one}/fonts/role`, async (c) => {
    const { role, family } = await bodyOf(c)
    const input = { action: 'role' as const, role: textOf(role), family: textIf(family) }
    return write(c, ({ id }) => fontsIn(present({ project: id, ...input })))
  })
  door.get('/design/google-fonts', async (c) =>
    c.json(await searchGoogle(cacheRoot(), c.req.query('q') ?? '', 40)),
  )

  door.post(`${one}/assets/add`, async (c) => {
    const body = await bodyOf(c)
    const item = textIf(body.item)
    return write(c, (project) =>
      item ? addFromLibrary(project, item) : addDropped(project, filesIn(sentFiles(body))),
    )
  })
  door.post(`${one}/assets/describe`, async (c) => {
    const { file, name, about } = await bodyOf(c)
    const words = present({ name: textIf(name), about: textIf(about) })
    return write(c, (project) => describe(project, textOf(file), words))
  })
  door.post(`${one}/assets/remove`, async (c) => {
    const { file } = await bodyOf(c)
    return write(c, (project) => takeOut(project, textOf(file)))
  })
  door.get(`${one}/assets/price`, async (c) => c.json(await priceLine(c.req.query('prompt'))))

  door.post(`${one}/content`, async (c) => {
    const { file, value } = await bodyOf(c)
    const input = { action: 'set' as const, file: textOf(file), value }
    return write(c, ({ id }) => contentIn({ project: id, ...input }))
  })
  door.post(`${one}/targets`, changeTargets)
  door.post(`${one}/target`, postFirstTarget)
  door.post(`${one}/direction`, async (c) => {
    const { direction, screen } = await bodyOf(c)
    const way = direction === 'rtl' || direction === 'ltr' ? direction : undefined
    return write(c, (project) => setDirection(project, way, textIf(screen)))
  })

  door.get('/design/brands', (c) => c.json(brands()))
  door.post(`${one}/brand/:action`, async (c) => {
    const action = (['make', 'use', 'update'] as const).find((each) => each === idIn(c, 'action'))
    if (!action) return c.json(out(idIn(c)))
    const { name } = await bodyOf(c)
    return write(c, ({ id }) =>
      brandIn(present<BrandInput>({ action, project: id, name: textIf(name) })),
    )
  })
}

/** Files that came with a request, by their bytes or by where they are on this computer. */
function sentFiles({ files }: Record<string, unknown>): SentFile[] {
  return listOf(files)
    .slice(0, MOST_FILES)
    .filter(isRecord)
    .map(({ name, data, path }) =>
      present({
        name: textOf(name) || 'file',
        data: typeof data === 'string' ? data : undefined,
        path: typeof path === 'string' && isAbsolute(path) ? path : undefined,
      }),
    )
}

function iconsFor(c: Context): { total: number; icons: { ref: string; svg: string }[] } {
  const { project, sets: said = '', limit: most, q = '' } = c.req.query()
  const owner = project ? projectOf(project) : undefined
  const chosen = said.split(',').filter(Boolean)
  if (chosen.length === 0) chosen.push('lucide')
  const limit = Math.min(MOST_ICONS, Math.max(1, Number(most) || 120))
  const own: ReadonlyMap<string, string> =
    owner && chosen.includes(OWN_SET) ? ownIcons(dirOf(owner)) : new Map()
  const words = q.toLowerCase()
  const refs = [
    ...[...own.keys()].filter((ref) => ref.includes(words)),
    ...search(
      q,
      chosen.filter((set) => set !== OWN_SET),
      limit,
    ),
  ]
  const shipped = sets().filter(({ id }) => chosen.includes(id))
  return {
    total: shipped.reduce((sum, { count }) => sum + count, own.size),
    icons: refs.slice(0, limit).flatMap((ref) => {
      const svg = own.get(ref) ?? svgOf(ref)
      return svg ? [{ ref, svg }] : []
    }),
  }
}

/** What one picture of Studio’s costs, in words. */
async function priceLine(prompt = '') {
  if (!design().e.registry.get('studio.image')) return { ready: false, line: 'Studio isn’t set up' }
  const price = await studioPrice(prompt || 'a picture', { shape: assetShape(prompt) })
  if (price === null) return { ready: true, usd: null, line: 'Studio · price unknown' }
  const line = price === 0 ? 'Studio · nothing to pay' : `Studio · about ${usd(price)}`
  return { ready: true, usd: price, line }
}

/** Targets are taken out and ordered at once; a new one has every screen drawn for it. */
async function changeTargets(c: Context): Promise<Response> {
  const body = await bodyOf(c)
  const add = targetList(body.add)
  const remove = targetList(body.remove)
  const order = targetList(body.order)
  const saysNone = (said: unknown, found: TargetId[]) => (said ?? null) !== null && !found.length
  if (saysNone(body.add, add) || saysNone(body.remove, remove)) {
    throw badInput(`Those aren’t targets. The targets are ${namesOf(TARGETS)}.`)
  }
  const project = askedDesign(c)
  needReact(project)
  const has = readDesign(dirOf(project)).targets
  const fresh = add.filter((target) => !has.includes(target))
  const isEmpty = screensOf(project.id).length === 0
  const changes = remove.length > 0 || order.length > 0
  if (changes || (fresh.length > 0 && isEmpty)) {
    setTargets(project, { order, remove, add: isEmpty ? fresh : [] })
  }
  if (fresh.length > 0 && !isEmpty) return drawFor(c, fresh, body.who)
  if (add.length > 0 && fresh.length === 0 && !changes) {
    const are = add.length === 1 ? 'is a target' : 'are a target'
    throw new TessaryError(`${namesOf(add)} ${are} already.`, { status: 409 })
  }
  return c.json(out(project.id))
}

/** Makes a target the one that the design opens on. */
async function postFirstTarget(c: Context): Promise<Response> {
  const body = await bodyOf(c)
  const target = asTarget(body.target)
  if (!target) throw badInput(`That isn’t a target. The targets are ${namesOf(TARGETS)}.`)
  const project = askedDesign(c)
  needReact(project)
  const has = readDesign(dirOf(project)).targets
  if (has[0] === target) {
    const line = `${project.name} opens on ${TARGET[target].name} already.`
    throw new TessaryError(line, { status: 409 })
  }
  if (has.includes(target)) return write(c, (it) => setTargets(it, { order: [target] }))
  if (screensOf(project.id).length > 0) return drawFor(c, [target])
  return write(c, (it) => setTargets(it, { add: [target], order: [target] }))
}

function drawFor(c: Context, fresh: TargetId[], who?: unknown) {
  const input = {
    target: idIn(c),
    request: `Draw every screen for ${namesOf(fresh)}`,
    add_targets: fresh,
    on: fresh[0],
    who: who ?? undefined,
  }
  return act(c, 'design.change', present(input))
}
