import { doorOf, type MachineDoor } from '../machine-windows.ts'
import type { Shell } from '../shell.ts'
import { openScreens } from './open-screens.ts'

/** Brings the window on a machine forward, or opens one. */
export async function openMachine(shell: Shell, machine: string): Promise<void> {
  if (bringForward(shell, machine)) return
  const { token, engine, platform } = shell
  const door = await doorOf({ url: engine?.url, token, fetch: platform.fetch }, machine)
  // A second press may have been faster.
  if (!bringForward(shell, machine)) openMachineWindow(shell, machine, door)
}

/** Answers whether there is one. */
function bringForward({ machineWindows, windows }: Shell, machine: string) {
  const window = windows.get(machineWindows.windowOf(machine) ?? 0)
  if (!window) return false
  if (window.isMinimized()) window.restore()
  window.focus()
  return true
}

/** The same screens, which work with the machine’s engine. */
function openMachineWindow(shell: Shell, machine: string, door: MachineDoor) {
  const window = openScreens(shell, {
    title: door.name,
    keepTitle: true,
    partition: `persist:machine-${machine}`,
    plugins: false,
  })
  shell.machineWindows.opened(window.id, machine, door)
  window.on('closed', () => shell.machineWindows.closed(window.id))
}
