import { join } from 'node:path'
import { shownPath } from '#packages/os'
import { TARGET } from '#packages/parts/src/design/devices.ts'
import { fileStat, namesIn } from '../assets/asset-files.ts'
import { modelsLines } from '../assets/handed-models.ts'
import { textIn } from '../folder/write-changed.ts'
import { dirOf } from '../store/folders.ts'
import { hexOf } from '../system/colours.ts'
import { isColour, isType } from '../system/token-kinds.ts'
import { readVars, type TokenVar } from '../system/tokens.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import { componentsBrief, screenCode } from './brief-code.ts'
import { targetLine } from './brief-targets.ts'
import { type Choice, chosen } from './choice.ts'
import { ATTACHED, BUILD_DIR, type BuildPicture } from './pictures.ts'

const COLOURS_A_LINE = 4

/** What whoever builds the design is told. `install` goes before all else. */
export function briefText(
  project: DesignProject,
  pick: BuildPick,
  pictures: readonly BuildPicture[],
  { install }: { install?: string } = {},
): string {
  const dir = dirOf(project)
  const choice = chosen(project, pick)
  const models = modelsLines(dir, BUILD_DIR)
  const words = pick.words?.trim()
  return [
    ...(install ? [install, ''] : []),
    `Build “${project.name}” from its design.`,
    '',
    `The design: ${shownPath(dir)}/ (a small React app;`,
    'how it is laid out: ../DESIGN.md; see it running there: npm run dev -- --mode <target>).',
    '',
    'Targets:',
    ...choice.targets.map((target) => targetLine(target, choice.targets, pictures)),
    '',
    ...screenLines(dir, choice),
    ...(models.length > 0 ? ['', ...models] : []),
    ...lookLines(readVars(textIn(join(dir, 'src/tokens.css')) ?? '')),
    '',
    ...pictureLines(pictures),
    ...(words ? ['', `What I want: ${words}`] : []),
  ].join('\n')
}

function screenLines(dir: string, choice: Choice): string[] {
  const { screens, targets } = choice
  const components = componentsBrief(dir, targets)
  const content = contentFiles(dir)
  return [
    screens.length > 0 ? 'Screens, with their code for each target:' : 'Screens: none drawn yet.',
    ...screens.map((screen) => `- ${screen.name}: ${screenCode(screen, choice)}`),
    ...(components ? [`Components: ${components}.`] : []),
    ...(content.length > 0 ? [`Content: src/data/${content.join(', ')}.`] : []),
  ]
}

function contentFiles(dir: string): string[] {
  const folder = join(dir, 'src/data')
  return namesIn(folder).filter((name) => fileStat(join(folder, name)))
}

function lookLines(tokens: TokenVar[]): string[] {
  const colours = tokens.filter(isColour).map(colourWords)
  const roles = tokens.filter(isType).map(({ name, light }) => `${name} ${light}`)
  if (colours.length + roles.length === 0) return []
  const lines = ['']
  if (colours.length > 0) lines.push('The colours (src/tokens.css, light / dark):')
  for (let at = 0; at < colours.length; at += COLOURS_A_LINE) {
    lines.push(colours.slice(at, at + COLOURS_A_LINE).join(' · '))
  }
  if (roles.length > 0) lines.push(`Type: ${roles.join(' · ')}`)
  return lines
}

function colourWords({ name, light, dark }: TokenVar): string {
  const [day, night] = [light, dark ?? light].map((value) => hexOf(value) ?? value)
  return day === night ? `${name} ${day}` : `${name} ${day} / ${night}`
}

function pictureLines(pictures: readonly BuildPicture[]): string[] {
  if (pictures.length === 0) {
    return ['Pictures: none could be taken here; see the screens running with npm run dev.']
  }
  const attached = pictures.slice(0, ATTACHED).map(pictureWords)
  const more = pictures.slice(ATTACHED).map((one) => `${pictureWords(one)} (${one.rel})`)
  return [
    `Pictures (attached, in this order): ${attached.join('  ')}`,
    ...(more.length > 0
      ? [`More pictures, not attached (open them in the design): ${more.join('  ')}`]
      : []),
  ]
}

function pictureWords({ n, name, target, part }: BuildPicture): string {
  const which = part ? `, part ${part.k} of ${part.of}` : ''
  return `${n}. ${name} · ${TARGET[target].name}${which}`
}
