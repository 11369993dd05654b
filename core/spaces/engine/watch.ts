import { inTurn, watchPrograms } from '#packages/programs'
import { gate } from './automations/gate.ts'
import { recordsOf } from './automations/records.ts'
import { spaces } from './bound.ts'

/** A working file of an automation: `<space’s folder>/automations/<name>/…`. */
const WORKING_FILE = /^([^/]+)\/automations\/([^/]+)\/(?:program\.js|(?:scripts|assets)(?:\/.*)?)$/

/** Takes in changes that another editor made to automations. Gives what stops it. */
export function watch(): () => void {
  const { e, files, memory } = spaces()
  if (memory) return () => {}
  return watchPrograms({
    root: files.root,
    match(file) {
      const [, folder, name] = WORKING_FILE.exec(file) ?? []
      return folder && `${folder}/${name}`
    },
    look: lookOutside,
    log: (line, detail) => e.log(`spaces: ${line}`, detail),
  })
}

function lookOutside(key: string) {
  const [folder, name] = key.split('/')
  const { files } = spaces()
  const space = files.spaces.all().find(({ id }) => files.dirOf(id) === folder)
  const record = space && recordsOf(space.id).find((each) => each.name === name)
  // While the agent writes it, its own looks count.
  if (record && !inTurn(record.id) && !files.isAway(record.space)) gate().look(record, 'outside')
}
