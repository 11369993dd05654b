import type { Frame, FrameKind, WebForm } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'

export interface PhoneFrame {
  kind: FrameKind
  /** The device that sent it. */
  from: string
  body: Record<string, unknown>
  frame: Frame
}

export interface FakePhone {
  device: DevicePublic
  /** What it was sent and could open, oldest first. */
  received: PhoneFrame[]
  /** Offers itself, by a square’s link or by six digits. */
  offer(linkOrDigits: string): Promise<void>
  /** Waits until a computer took it on the list, then connects and greets all computers. */
  joined(): Promise<void>
  /** Asks a route of the person’s first computer, or of another. */
  ask(
    route: string,
    body?: object,
    computer?: string,
  ): Promise<{ status: number; body: Record<string, never> }>
  /** Sends a frame under a session; answers its number, or false. */
  send(to: DevicePublic, kind: FrameKind, body: object): number | false
  /** The next frame of that kind, also one that came already; each is answered once. */
  next(kind: FrameKind, fits?: (body: Record<string, unknown>) => boolean): Promise<PhoneFrame>
  /** Begins a person’s list, on which it is the only device. */
  begin(handle: string): Promise<void>
  /** Lets in the computer that asks to join, or refuses it. */
  letIn(yes?: boolean): Promise<void>
  connect(): Promise<void>
  close(): void
}

export async function fakePhone(
  _relay: { origin: string },
  _about: { name?: string; form?: WebForm; browser?: string } = {},
): Promise<FakePhone> {
  throw new Error('not here yet')
}
