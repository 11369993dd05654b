import type { Page } from 'playwright-core'

/**
 * Has the page find a desktop shell with two homes, of which the open one is locked with “1234” and
 * the other with “4321”, unless the home is open. What is asked of it stands in `told`, in the page,
 * and `showUpdate` moves a newer version on.
 */
export function playShell(page: Page, { isLocked = true } = {}) {
  return page.addInitScript((isLocked) => {
    const home = (id: string, name: string | null) => ({
      id,
      name,
      folder: `/home/me/.tessary-${id}`,
      shown: `~/.tessary-${id}`,
      passcode: true,
      pic: null as string | null,
      first: id === 'default',
      handle: id === 'default' ? 'mira' : null,
      created: Date.now() - 9e9,
      opened: Date.now() - 9e7,
    })
    const homes = [home('default', null), home('work', 'Work')]
    const told: unknown[] = []
    let locked = isLocked
    const right = { ok: true }
    const checked = (code: string | undefined, is: string) =>
      code === is ? right : { ok: false, error: 'That passcode isn’t right.' }
    const tell = (...words: unknown[]) => {
      told.push(words)
      return right
    }
    let update = { can: true, signedOnly: false, at: 'idle', pct: 0, onQuit: true }
    const hears = new Set<(state: object) => void>()
    const showUpdate = (fields: object) => {
      update = { ...update, ...fields }
      for (const changed of hears) changed(update)
      return update
    }
    Object.assign(globalThis, {
      told,
      showUpdate,
      tessary: {
        updates: {
          state: async () => update,
          get: async () => {
            told.push(['get'])
            return showUpdate({ at: 'getting', pct: 0, why: undefined, place: undefined })
          },
          restart: async () => void told.push(['restart']),
          onChange(changed: (state: object) => void) {
            hears.add(changed)
            return () => hears.delete(changed)
          },
        },
        loginItem: async (on?: boolean) => ({ on: on === true, can: true }),
        homes: {
          list: async () => ({ open: 'default', locked, homes: structuredClone(homes) }),
          sizes: async () => ({ default: 48_000_000, work: 1_200_000_000 }),
          unlock: async (code: string) => {
            const answer = checked(code, '1234')
            locked = !answer.ok
            return answer
          },
          switch: async (id: string, code?: string) => {
            const answer = checked(code, '4321')
            return answer.ok ? tell('switch', id) : answer
          },
          name: async (fields: { name?: string }) => {
            Object.assign(homes[0] ?? {}, fields)
            return tell('name', fields)
          },
          make: async (options: object) => tell('make', options),
          passcode: async (code: string | null) => tell('passcode', code),
          remove: async (id: string) => {
            homes.splice(
              homes.findIndex((one) => one.id === id),
              1,
            )
            return tell('remove', id)
          },
        },
      },
    })
  }, isLocked)
}
