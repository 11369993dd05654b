import { copyFileSync, existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { writeChanged } from '../folder/write-changed.ts'
import { commit } from '../git/commit.ts'
import { hasGit, head, init } from '../git/git.ts'
import { SVG_RULES } from '../rules/svg-rules.ts'
import { writeRules } from '../rules/write-rules.ts'
import { dirOf } from '../store/folders.ts'
import { newProject } from '../store/projects.ts'
import type { DesignProject } from '../types/project.ts'
import type { NewDesign } from '../types/store.ts'
import { readSvg, writeSvg } from './design-file.ts'
import { version } from './version.ts'

/** A new SVG design, laid out and without a drawing. */
export function makeSvgDesign(fields: NewDesign): DesignProject {
  return newProject({ drawnBy: 'builtin', ...fields, kind: 'svg' })
}

/** Makes the folder what an SVG design needs; what is there already stays. */
export function layoutSvg(project: DesignProject) {
  const dir = dirOf(project)
  mkdirSync(dir, { recursive: true })
  if (!existsSync(join(dir, 'design.json'))) {
    writeSvg(dir, { kind: 'svg', name: project.name, variations: [] })
  }
  if (!existsSync(join(dir, '.gitignore'))) {
    writeChanged(join(dir, '.gitignore'), '.design/\n.shot-*\n')
  }
  writeRules(dir, SVG_RULES)
  if (!hasGit()) return
  init(dir)
  if (!head(dir)) commit(dir, 'A new design', { name: 'Design' }, ['design.json', '.gitignore'])
}

/** Gives a design that was just made the variations of another. */
export function copySvg(from: DesignProject, to: DesignProject) {
  const svgDesign = readSvg(dirOf(from))
  const files = svgDesign.variations.map(({ file }) => file)
  for (const file of files) copyFileSync(join(dirOf(from), file), join(dirOf(to), file))
  writeSvg(dirOf(to), { ...svgDesign, name: to.name })
  version(to, { by: 'you', who: 'You', line: `A copy of ${from.name}`, edit: true })
}
