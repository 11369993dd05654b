import { extname, isAbsolute } from 'node:path'
import { isRecord } from '#packages/contracts'
import {
  checkPasscode,
  type Home,
  nameHome,
  readHomes,
  setPasscode,
  sizes,
} from '#packages/store/light.ts'
import type { Sender } from '../platform/types.ts'
import { isOurs, type Shell } from '../shell.ts'
import { answerSwitches } from './answer-switches.ts'
import { done, NOT_NOW, textOf, WRONG_PASSCODE } from './answers.ts'
import { homeViews } from './home-views.ts'

const PICTURES = ['.png', '.jpg', '.jpeg', '.webp', '.gif', '.heic']

/** Answers what the window asks of homes: the channels "tessary:homes", "tessary:home-…". */
export function answerHomes(shell: Shell): void {
  const { platform, base, keys } = shell
  const { viewOf, pictureOf } = homeViews(shell)
  const { sizeOf } = sizes()
  const isOpenTo = (from: Sender) => isOurs(shell, from) && !shell.locked

  platform.handle('tessary:homes', async (from) => {
    if (!isOurs(shell, from)) return null
    const homes = await Promise.all((await readHomes(base, keys)).map(viewOf))
    return { open: shell.home.id, locked: shell.locked, homes }
  })

  platform.handle('tessary:home-unlock', async (from, code) => {
    if (!isOurs(shell, from)) return NOT_NOW
    const { id } = shell.home
    return done(async () => {
      if (!(await checkPasscode(base, id, textOf(code), keys))) throw new Error(WRONG_PASSCODE)
      if (shell.home.id === id) shell.locked = false
    })
  })

  const changeOpenHome = async (from: Sender, change: (id: string) => Promise<Home>) => {
    if (!isOpenTo(from)) return NOT_NOW
    return done(async () => {
      const home = await change(shell.home.id)
      // Another one may have been opened meanwhile.
      if (shell.home.id === home.id) shell.home = home
    })
  }
  platform.handle('tessary:home-name', (from, fields) =>
    changeOpenHome(from, (id) => nameHome(base, id, namingOf(fields), keys)),
  )
  platform.handle('tessary:home-passcode', (from, code) =>
    changeOpenHome(from, (id) => setPasscode(base, id, code === null ? null : textOf(code), keys)),
  )

  platform.handle('tessary:home-show', async (from) => {
    if (isOpenTo(from)) await platform.openFolder(shell.home.folder)
  })
  platform.handle('tessary:home-sizes', async (from) => {
    if (!isOpenTo(from)) return null
    const homes = await readHomes(base, keys)
    const entries = homes.map(async ({ id, folder }) => [id, await sizeOf(folder)] as const)
    return Object.fromEntries(await Promise.all(entries))
  })
  platform.handle('tessary:home-picture', async (from, path) => {
    const isPicture =
      typeof path === 'string' && isAbsolute(path) && PICTURES.includes(extname(path).toLowerCase())
    return isPicture && isOurs(shell, from) ? pictureOf(path) : null
  })

  answerSwitches(shell)
}

/** Only the fields that the window gave: one that is absent stays as it is. */
function namingOf(fields: unknown): { name?: string; picture?: string | null } {
  const { name, picture } = isRecord(fields) ? fields : {}
  return {
    ...(name === undefined ? {} : { name: String(name) }),
    ...(picture === undefined ? {} : { picture: picture === null ? null : String(picture) }),
  }
}
