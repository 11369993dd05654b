import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { ParityHooks } from '#packages/agent'
import { digestOf } from '../folder/digests.ts'
import { SVG_RULES } from '../rules/svg-rules.ts'
import { writeRules } from '../rules/write-rules.ts'
import { design } from '../store/design.ts'
import { cacheDir } from '../store/folders.ts'
import { safeSvgIn } from '../svg/safe-svg.ts'
import type { DesignProject } from '../types/project.ts'

/** A folder of its own for one drawer, with the rules in it. It goes with the work, however that ends. */
export async function inScratch<Result>(
  project: DesignProject,
  name: string,
  work: (place: string) => Promise<Result>,
): Promise<Result> {
  const place = join(scratchRoot(project), name)
  rmSync(place, { recursive: true, force: true })
  mkdirSync(place, { recursive: true })
  writeRules(place, SVG_RULES)
  try {
    return await work(place)
  } finally {
    try {
      rmSync(place, { recursive: true, force: true })
    } catch (error) {
      // Whoever drew may still hold a file open; what was drawn counts all the same.
      design().e.log(`design: ${place} wasn’t removed`, error)
    }
  }
}

/** Holds the places of a design’s drawers. */
export function scratchRoot(project: DesignProject): string {
  return join(cacheDir(project), 'svg')
}

/** The files at the top of a folder, hidden ones left out, with what tells that one changed. */
export function topOf(folder: string): Map<string, string> {
  const files = readdirSync(folder, { withFileTypes: true }).filter(
    (entry) => entry.isFile() && !entry.name.startsWith('.'),
  )
  return new Map(files.map(({ name }) => [name, digestOf(join(folder, name))]))
}

export function isChanged(
  before: ReadonlyMap<string, string>,
  [name, digest]: readonly [string, string],
) {
  return before.get(name) !== digest
}

/** What a drawer’s own checks, looks and undo do in such a place. */
export function scratchHooks(place: string): ParityHooks {
  const before = topOf(place)
  return {
    checks() {
      const broken = [...topOf(place).keys()].filter(
        (name) => isSvg(name) && !safeSvgIn(join(place, name)),
      )
      if (broken.length === 0) return 'Every SVG here is a whole drawing.'
      return `These aren’t whole SVG drawings yet: ${broken.join(', ')}.`
    },
    render: () => undefined,
    undo() {
      const changed = [...topOf(place)].filter((file) => isChanged(before, file))
      for (const [name] of changed) {
        if (!before.has(name)) rmSync(join(place, name))
      }
      return changed.length > 0
        ? 'The place is back to how it was when this idea started.'
        : 'Nothing changed since the idea started.'
    },
  }
}

export const isSvg = (name: string) => name.toLowerCase().endsWith('.svg')
