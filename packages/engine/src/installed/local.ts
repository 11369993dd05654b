import { messageOf } from '#packages/contracts'
import type { Manifest } from '#packages/extension-sdk/src/types.ts'
import { filesOf } from '../apps/folder-files.ts'
import { isRecorded } from '../flow-mode.ts'
import { bundleScreen } from '../screens/bundle-screen.ts'
import type { Engine } from '../types/engine.ts'
import type { LocalExtensions, LocalView } from '../types/extensions.ts'
import { answerCall } from './answer-call.ts'
import { answerScreen, type Screened } from './answer-screen.ts'
import { beforeEnd } from './before-end.ts'
import {
  type Child,
  endOf,
  failWaits,
  lastWords,
  lineOf,
  nextStart,
  type StartMessage,
  spawnChild,
  stopChild,
} from './child.ts'
import { answerRoute } from './child-routes.ts'
import { type Host, hostOf } from './host.ts'
import { placesOf } from './places.ts'
import { proxyFunction } from './proxy-function.ts'
import { hasScreen } from './read-folder.ts'

const TIERS = ['read', 'action', 'tool']

const FIXES = {
  on: 'Switch it on in My extensions.',
  start: 'Start it again in My extensions.',
}

interface Item extends Screened {
  id: string
  dir: string
  name: string
  host: Host
  manifest: Manifest
  child?: Child
  state: LocalView['state']
  line?: string
  /** The names it has in the registry. */
  functions: string[]
  /** One line for each function that it couldn’t have there. */
  left: string[]
}

/**
 * The extensions that the person writes, run in children of their own. As the person’s own code
 * they are trusted: no wall, and nothing of them is refused. Who they are and when they start is
 * the caller’s to say.
 */
export function local(
  e: Engine,
  { emit = changedIn(e) }: { emit?(id: string): void } = {},
): LocalExtensions {
  const items = new Map<string, Item>()
  /** By id: the end of the child before, which may still save something. */
  const ending = new Map<string, Promise<void>>()
  let closed = false

  const isKept = (item: Item) => items.get(item.id) === item

  async function start(id: string, dir: string, name: string, manifest: Manifest) {
    void stop(id)
    const item = itemOf(id, dir, name, manifest)
    items.set(id, item)
    await ending.get(id)
    // Another start or a stop of the same id may come whenever this one waits, and wins.
    if (!isKept(item)) return view(id)

    const files = filesOf(dir) ?? []
    if (!files.includes('extension.ts')) {
      item.state = 'off'
      item.line = 'it has no extension.ts yet'
      return view(id)
    }

    const child = childOf(item, files)
    item.child = child
    const declared = await nextStart(child)
    if (!isKept(item)) return view(id)
    if (declared.t !== 'declared') return failed(item, declared)
    item.manifest = declared.manifest
    register(item)

    const ready = await nextStart(child)
    if (!isKept(item)) return view(id)
    if (ready.t !== 'ready') return failed(item, ready)
    item.state = 'on'
    return view(id)
  }

  function itemOf(id: string, dir: string, name: string, manifest: Manifest): Item {
    const item: Item = {
      id,
      dir,
      name,
      manifest,
      state: 'starting',
      functions: [],
      left: [],
      host: hostOf(id, () => item, FIXES),
    }
    return item
  }

  function childOf(item: Item, files: string[]): Child {
    const { id, dir, name, manifest } = item
    return spawnChild({
      id,
      dir,
      files,
      log: e.log,
      mode: 'run',
      folders: placesOf(e, dir, manifest),
      tmp: e.store.temp.of(`mine-${id}`),
      network: !isRecorded(e.flow),
      // Only a wall keeps it from the internet.
      sandbox: isRecorded(e.flow),
      loose: true,
      onCall: (child, call) => void answerCall(e, id, child, call),
      onExit(child, line) {
        // The store is closed by then.
        if (closed) return
        failWaits(child, { line: `${name} stopped while it worked.`, fix: FIXES.start })
        if (item.child !== child) return
        item.child = undefined
        if (child.stopping || !isKept(item) || !['on', 'starting'].includes(item.state)) return
        item.state = 'stopped'
        item.line = line
        e.log(`${id} (yours, local) stopped: ${line}`)
        emit(id)
      },
    })
  }

  function failed(item: Item, message: StartMessage) {
    if (item.child) stopChild(item.child, true)
    item.child = undefined
    unregister(item)
    item.state = 'stopped'
    item.line = lineOf(message, 'it didn’t start')
    return view(item.id)
  }

  function register(item: Item) {
    unregister(item)
    for (const row of item.manifest.functions) {
      const owner = e.registry.owners().get(row.name)
      if (owner !== undefined) {
        const whose = item.functions.includes(row.name) ? 'declared twice' : `${owner}’s already`
        item.left.push(`${row.name} is ${whose}`)
        continue
      }
      if (!TIERS.includes(row.tier)) {
        item.left.push(`${row.name}: its tier is neither “read” nor “action”`)
        continue
      }
      try {
        e.registry.add(proxyFunction(item.host, row))
        item.functions.push(row.name)
      } catch (error) {
        item.left.push(`${row.name}: ${messageOf(error)}`)
      }
    }
  }

  function unregister(item: Item) {
    e.registry.remove(...item.functions)
    item.functions = []
    item.left = []
  }

  async function stop(id: string) {
    const item = items.get(id)
    if (item) {
      items.delete(id)
      unregister(item)
      item.state = 'off'
    }
    if (item?.child) {
      stopChild(item.child)
      ending.set(id, endOf(item.child))
    }
    await ending.get(id)
  }

  function view(id: string): LocalView {
    const item = items.get(id)
    if (!item) return { state: 'off', left: [], screen: false, routes: [] }
    const { state, line, left, dir, manifest } = item
    return {
      state,
      ...(line ? { line } : {}),
      left: [...left],
      screen: hasScreen(dir),
      routes: manifest.engine?.routes ?? [],
    }
  }

  function close() {
    for (const item of items.values()) {
      if (item.child) stopChild(item.child, true)
      item.child = undefined
    }
    items.clear()
  }
  beforeEnd(e, () => Promise.all([...items.values()].map(({ child }) => child && lastWords(child))))
  e.onClose(() => {
    closed = true
    close()
  })

  return {
    start,
    stop,
    view,
    functions: (id) => [...(items.get(id)?.functions ?? [])],
    pid: (id) => items.get(id)?.child?.proc?.pid,
    routes(door) {
      door.get('/mine/:id/ui.js', (c) => {
        const item = items.get(c.req.param('id'))
        if (item?.state !== 'on' || !hasScreen(item.dir)) {
          const name = item?.name ?? 'That extension'
          return c.json({ error: `${name} is not on, or has no screen.` }, 404)
        }
        const { id, dir, name } = item
        return answerScreen(c, item, name, () => bundleScreen(dir, id, { loose: true }))
      })
      door.on(['GET', 'POST'], '/mine/:id/*', (c) => {
        const item = items.get(c.req.param('id'))
        if (!item) return c.json({ error: 'That extension of yours is not on.' }, 404)
        return answerRoute(c, item.host, item.manifest.engine?.routes)
      })
    },
    close,
  }
}

function changedIn(e: Engine) {
  return (id: string) => e.events.emit({ kind: 'app', app: 'apps', what: 'mine', id })
}
