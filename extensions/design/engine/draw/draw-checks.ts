import { familyOf, TARGET, type TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { fileOn, screensFiles, targetsOfScreen } from '../folder/screens-files.ts'
import { renderScreen } from '../render/render-screen.ts'

/** Draws these screens on each of their targets. `empty` are the ids of those that draw nothing. */
export async function drawChecks(
  dir: string,
  ids: readonly string[],
): Promise<{ problems: string[]; empty: string[] }> {
  const { screens, targets } = readDesign(dir)
  const all = new Map(screensFiles(dir).map((files) => [files.id, files]))
  const several = targets.length > 1
  const broken = new Set<string>()
  const empty = new Set<string>()
  const problems: string[] = []

  for (const id of ids) {
    const entry = screens.find((screen) => screen.id === id)
    const files = all.get(id)
    const on: TargetId[] = files ? targetsOfScreen(files, targets) : targets.slice(0, 1)
    for (const target of on) {
      if (broken.has(familyOf(target))) continue
      const where = several ? ` on ${TARGET[target].name}` : ''
      const title = `${entry?.name ?? id}${where}`
      const file = (files && fileOn(files, target)) ?? entry?.file ?? id
      const page = await renderScreen(dir, id, { title, target })
      const lines = page.error?.split('\n').map((line) => line.trim())
      const error = lines?.filter(Boolean).join(' ')
      if (page.empty) empty.add(id)
      if (!error) continue
      if (error.startsWith(title)) problems.push(`${error} (${file})`)
      else {
        // Its whole family doesn’t build or start: the others would say the same.
        broken.add(familyOf(target))
        problems.push(`${file}${where}: ${error}`)
      }
    }
  }
  return { problems, empty: [...empty] }
}
