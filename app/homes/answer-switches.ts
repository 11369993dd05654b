import { badInput, isRecord, messageOf, missing } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { checkPasscode, type Home, makeHome, readHomes, removeHome } from '#packages/store/light.ts'
import type { Sender } from '../platform/types.ts'
import { type Done, isOurs, type Shell } from '../shell.ts'
import { NOT_NOW, textOf, WRONG_PASSCODE } from './answers.ts'
import { leaveHome } from './leave-home.ts'
import { switchTo } from './switch-home.ts'

type Later = (() => Promise<void>) | undefined

/** Answers the window’s wish for another home, a new one or one less. Only one at a time is granted. */
export function answerSwitches(shell: Shell): void {
  const { platform, base, keys } = shell

  /** `work` answers what goes on once the window has its answer, since a switch replaces it. */
  async function alone(from: Sender, what: string, work: () => Promise<Later>): Promise<Done> {
    if (!isOurs(shell, from) || shell.locked || shell.switching) return NOT_NOW
    shell.switching = true
    let later: Later
    try {
      later = await work()
    } catch (error) {
      return { ok: false, error: messageOf(error) }
    } finally {
      if (!later) shell.switching = false
    }
    void later?.()
      .catch((error) => console.error(what, error))
      .finally(() => {
        shell.switching = false
      })
    return { ok: true }
  }

  platform.handle('tessary:home-switch', (from, wish) =>
    alone(from, 'switching homes', async () => {
      const { id, code } = isRecord(wish) ? wish : {}
      const home = homeIn(await readHomes(base, keys), id)
      if (home.id === shell.home.id) return undefined
      if (!(await checkPasscode(base, home.id, textOf(code), keys))) throw new Error(WRONG_PASSCODE)
      return () => switchTo(shell, home, { locked: false })
    }),
  )

  platform.handle('tessary:home-make', (from, wish) =>
    alone(from, 'opening a new home', async () => {
      const name = textOf(isRecord(wish) ? wish.name : undefined)
      const home = await makeHome(base, { name }, keys)
      return () => switchTo(shell, home, { locked: false })
    }),
  )

  platform.handle('tessary:home-remove', (from, id) =>
    alone(from, 'removing a home', async () => {
      const homes = await readHomes(base, keys)
      const home = homeIn(homes, id)
      const [first = home] = homes
      if (home === first) throw badInput('The first home can’t be removed. It can be renamed.')
      if (home.id !== shell.home.id) {
        await remove(home)
        return undefined
      }
      return async () => {
        await switchTo(shell, first, { locked: first.passcode })
        await remove(home)
      }
    }),
  )

  async function remove({ id, folder }: Home) {
    for (const line of await leaveHome(folder)) console.log(`removing a home: ${line}`)
    await removeHome(base, id, { open: shell.home.id, trash: platform.trash, keys })
  }

  function homeIn(homes: Home[], id: unknown) {
    const home = homes.find((home) => home.id === textOf(id))
    if (home) return home
    throw missing(`That home is not on this ${platformWords(platform.system).computer}.`)
  }
}
