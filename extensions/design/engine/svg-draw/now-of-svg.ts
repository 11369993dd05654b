import { dirOf } from '../store/folders.ts'
import { readSvg } from '../svg/design-file.ts'
import type { DesignProject } from '../types/project.ts'

/** An SVG design as its drawer is told it is now. */
export function nowOfSvg(project: DesignProject): string {
  const { variations } = readSvg(dirOf(project))
  const files = variations.map(({ name, file }) => `${name} (${file})`)
  return `${designNow(project)}${files.length > 0 ? `\nIts files: ${files.join(', ')}.` : ''}`
}

/** The same by name alone. */
export function designNow(project: DesignProject): string {
  const names = namesNow(project)
  if (names.length === 0) return 'The design has nothing drawn yet.'
  return `The design now: ${names.join(', ')}.`
}

export function namesNow(project: DesignProject): string[] {
  const { variations, main } = readSvg(dirOf(project))
  return variations.map(({ name, file }) => (file === main ? `${name} (the main one)` : name))
}
