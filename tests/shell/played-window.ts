import { EventEmitter } from 'node:events'
import type { PlatformWindow, WindowOptions } from '../../app/platform/types.ts'

export interface PlayedWindow extends PlatformWindow {
  options: WindowOptions
  /** What the shell sent into its page: each channel with its words. */
  sent: unknown[][]
}

/** A window without a page, for roads on which nothing is drawn. */
export function playedWindow(id: number, options: WindowOptions): PlayedWindow {
  const events = new EventEmitter()
  const sent: unknown[][] = []
  let address = ''
  let destroyed = false
  return {
    id,
    options,
    sent,
    async load(to) {
      address = to
      events.emit('navigated', to, 200)
      events.emit('ready')
    },
    address: () => address,
    send: (...words) => void sent.push(words),
    run: async () => undefined,
    picture: async () => Buffer.alloc(0),
    mute() {},
    show() {},
    focus() {},
    isFocused: () => false,
    isMinimized: () => false,
    restore() {},
    destroy() {
      if (destroyed) return
      destroyed = true
      events.emit('closed')
    },
    isDestroyed: () => destroyed,
    on: (event, hear) => void events.on(event, hear),
  }
}
