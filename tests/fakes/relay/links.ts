import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { FRAME_BYTES, type Frame, frameBytes, isFrame, parseJson } from '#packages/contracts'
import { deviceIdOf, verify } from '#packages/contracts/tessary-crypto.ts'
import type { DeviceLists } from './lists.ts'
import { signerOf } from './signer.ts'

interface Connected {
  socket: WebSocket
  signPub: string
  handle?: string
  frozen: boolean
}

export interface DropRule {
  /** What its sender is told; nothing of one that is "lost". */
  reason: 'off' | 'rate' | 'lost'
  fits: (frame: Frame) => boolean
}

/** One web socket for each device, which carries its frames to the others. */
export function deviceLinks({ ownerOf }: DeviceLists, missed: (device: string) => object[]) {
  const server = new WebSocketServer({ noServer: true, maxPayload: FRAME_BYTES })
  const links = new Map<string, Connected>()
  const frames: Frame[] = []
  const drops = new Set<DropRule>()

  function tell(device: string, message: object) {
    const link = links.get(device)
    if (link && !link.frozen) link.socket.send(JSON.stringify(message))
  }

  function othersOf(device: string, handle?: string): string[] {
    return [...links]
      .filter(([id, link]) => id !== device && handle !== undefined && link.handle === handle)
      .map(([id]) => id)
  }

  function carry(from: string, link: Connected, text: string) {
    const frame = parseJson(text)
    if (!isFrame(frame) || frame.from !== from) return
    if (!verify(link.signPub, frameBytes(frame), frame.sig)) return
    frames.push(frame)
    const rule = [...drops].find(({ fits }) => fits(frame))
    const reason = rule?.reason ?? (links.has(frame.to) ? undefined : 'off')
    if (reason === 'lost') return
    if (reason) tell(from, { dropped: frame.n, reason })
    else tell(frame.to, frame)
  }

  function connect(device: string, link: Connected) {
    links.get(device)?.socket.terminate()
    links.set(device, link)
    const { socket, handle } = link
    socket.on('message', (data) => {
      if (!link.frozen) carry(device, link, String(data))
    })
    socket.on('error', () => {})
    socket.on('close', () => {
      if (links.get(device) !== link) return
      links.delete(device)
      for (const other of othersOf(device, handle)) tell(other, { presence: device, on: false })
    })
    for (const other of othersOf(device, handle)) {
      tell(other, { presence: device, on: true })
      tell(device, { presence: other, on: true })
    }
    for (const message of missed(device)) tell(device, message)
  }

  return {
    frames,
    drops,
    tell,
    isOn: (device: string) => links.has(device),

    /** Takes devices that are on a list, and guests who bring their keys. */
    upgrade(request: IncomingMessage, stream: Duplex, head: Buffer) {
      const url = new URL(request.url ?? '/', 'http://relay.example')
      const signed = Object.fromEntries(url.searchParams)
      const { 'x-device': device = '', 'x-sign': sign, 'x-seal': seal } = signed
      const owner = ownerOf(device)
      const isGuest = !owner && sign && seal && deviceIdOf(sign, seal) === device
      const signPub = owner?.device.signPub ?? (isGuest ? sign : '')
      const route = { method: 'GET', path: url.pathname }
      if (url.pathname !== '/connect' || !signerOf(signed, route, () => signPub)) {
        stream.end('HTTP/1.1 401 Unauthorized\r\nconnection: close\r\n\r\n')
        return
      }
      server.handleUpgrade(request, stream, head, (socket) =>
        connect(device, { socket, signPub, frozen: false, ...(owner && { handle: owner.handle }) }),
      )
    },

    /** Ends the links of devices that have left their list. */
    sweep() {
      for (const [device, { handle, socket }] of links) {
        if (handle && ownerOf(device)?.handle !== handle) socket.close(4001, 'not on the list')
      }
    },

    cut: (device: string) => links.get(device)?.socket.terminate(),

    freeze(device: string) {
      const link = links.get(device)
      if (!link) return
      link.frozen = true
      // Nor are its pings answered.
      link.socket.pause()
    },

    cutAll() {
      for (const { socket } of links.values()) socket.terminate()
    },
  }
}
