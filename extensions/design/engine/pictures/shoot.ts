import { readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { Ids, writeAtomic } from '#packages/store'
import { usesModel, withPart } from '../assets/model-pages.ts'
import { contentMark } from '../folder/sources.ts'
import type { PageSize, Shot } from '../types/rendering.ts'
import { picturer } from './chrome.ts'
import type { FrameName } from './frames.ts'
import { keptShots, readShot, shotKey } from './kept-shots.ts'
import type { PageTaker } from './take-page.ts'

/** Part of every key: raise it when pages are pictured in another way. */
const LOOK = 'v3'

export interface PageToShoot {
  /** What the page’s addresses start from. */
  dir: string
  html: string
  size: FrameName | PageSize
  pdf?: boolean
  /** Of a design from before, whose addresses are other ones. */
  old?: boolean
  /** The page that `html` shows in a frame, as the file `name` beside it. */
  inner?: { name: string; html: string }
}

const underWay = perEngine(() => new Map<string, Promise<Shot>>())

/**
 * A page’s picture or PDF, taken once for all who ask for the same; undefined without Chrome. The
 * page lies in the design’s folder meanwhile.
 */
export async function shoot(page: PageToShoot): Promise<Shot | undefined> {
  const taker = picturer()
  if (!taker) return undefined
  const rev = keyOf(page)
  const file = join(keptShots().folder, `${rev}.${page.pdf ? 'pdf' : 'png'}`)
  const kept = readShot(file)
  if (kept) return { png: kept, file, rev, fresh: false }

  const taking = underWay()
  let shot = taking.get(file)
  if (!shot) {
    shot = take(taker, page, { rev, file }).finally(() => taking.delete(file))
    taking.set(file, shot)
  }
  return shot
}

async function take(
  taker: PageTaker,
  { dir, html, size, pdf = false, old = false, inner }: PageToShoot,
  { rev, file }: Pick<Shot, 'rev' | 'file'>,
): Promise<Shot> {
  const path = join(dir, `.shot-${rev}${Ids.hex(4)}.html`)
  const innerPath = inner && join(dir, inner.name)
  const write = async (to: string, text: string) => {
    const page = old ? text : atPublic(text)
    writeFileSync(to, usesModel(page) ? await withPart(page, dir, pdf) : page)
  }
  try {
    if (inner && innerPath) await write(innerPath, inner.html)
    await write(path, html)
    // Only what draws the models is a script.
    const scripts = !old && usesModel(html + (inner?.html ?? ''))
    const png = pdf
      ? await taker.pdf({ path, scripts })
      : (await taker.shoot({ path, scripts }, size)).png
    writeAtomic(file, png)
    return { png, file, rev, fresh: true }
  } finally {
    for (const page of [path, innerPath]) if (page) rmSync(page, { force: true })
  }
}

/** The same page at the same size is the same picture, while the assets on it are the same. */
function keyOf({ dir, html, size, pdf, inner }: PageToShoot) {
  const shown = html + (inner?.html ?? '')
  const kind = pdf ? 'pdf' : 'png'
  return shotKey(LOOK, shown, JSON.stringify(size), kind, ...assetMarks(join(dir, 'assets'), shown))
}

function assetMarks(assets: string, html: string) {
  return namesIn(assets)
    .filter((name) => html.includes(name) || html.includes(encodeURIComponent(name)))
    .map((name) => `${name} ${contentMark(join(assets, name))}\n`)
}

function namesIn(folder: string) {
  try {
    return readdirSync(folder).sort()
  } catch {
    return []
  }
}

/** A design’s page names its public files as its server would. */
function atPublic(html: string) {
  return html.replace(/(["'(])\/(pictures|fonts)\//g, '$1public/$2/')
}
