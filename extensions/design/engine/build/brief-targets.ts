import { familyOf, namesOf, TARGET, type TargetId } from '#packages/parts/src/design/devices.ts'
import type { BuildPicture } from './pictures.ts'

const OTHERWISE: Readonly<Record<string, string>> = {
  'phone-app': 'already React Native',
  'tablet-app': 'already React Native',
  'desktop-app': 'already built another way',
}

/** What a target is to become, and which pictures show it. */
export function targetLine(
  target: TargetId,
  targets: readonly TargetId[],
  pictures: readonly BuildPicture[],
): string {
  const { name, noun, w } = TARGET[target]
  const numbers = numbersOf(pictures.filter((picture) => picture.target === target))
  const otherwise = OTHERWISE[target]
  if (otherwise) {
    return `- ${name}: ${noun}, in SwiftUI unless this project is ${otherwise}. The pictures
  show how it looks; build it with the platform's own controls.${numbers}`
  }
  const before = targets.slice(0, targets.indexOf(target)).filter((one) => familyOf(one) === 'web')
  if (before.length === 0) return `- ${name}: the website at ${w} wide.${numbers}`
  return `- ${name}: the same website at ${w} wide, one responsive site with ${namesOf(before)}.${numbers}`
}

/** A target’s pictures stand one after the other. */
function numbersOf(pictures: readonly BuildPicture[]): string {
  const [first, last] = [pictures.at(0), pictures.at(-1)]
  if (!first || !last) return ''
  return first === last ? ` Picture ${first.n}.` : ` Pictures ${first.n}–${last.n}.`
}
