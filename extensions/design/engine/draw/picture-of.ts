import { splitFile, TARGET } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenId } from '../folder/screen-names.ts'
import { reached } from '../life/reached.ts'
import { canPicture } from '../pictures/chrome.ts'
import { screenShot } from '../pictures/screens.ts'
import type { DesignProject } from '../types/project.ts'

/** Pictures, in light and dark, of the screen that a file is or that it reaches first. */
export async function screenPictures(
  project: DesignProject | undefined,
  path: string,
  dir: string,
): Promise<string[] | undefined> {
  if (!project || !canPicture()) return undefined
  const { screens, targets } = readDesign(dir)
  const isScreen = /^src\/screens\/[^/]+\.tsx$/.test(path)
  const shared = /^src\/(?:components|data)\//.test(path) || path === 'src/tokens.css'
  const id = isScreen ? screenId(path) : shared ? reached(dir, [path])[0] : undefined
  const screen = screens.find((each) => each.id === id)
  if (!screen) return undefined

  const { family } = splitFile(path)
  const target = targets.find((each) => TARGET[each].family === family)
  const shots = await Promise.all(
    (['light', 'dark'] as const).map((theme) =>
      screenShot(project, screen.id, { dir, theme, target, title: screen.name }).catch(
        () => undefined,
      ),
    ),
  )
  const files = shots.flatMap((shot) => (shot ? [shot.file] : []))
  return files.length > 0 ? files : undefined
}
