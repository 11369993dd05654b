import { notBuilt } from '../../not-built.ts'
import type { SettingsView } from '../../types/play-settings.ts'

/** A tool’s settings card. */
export function settingsView(tool: string): SettingsView {
  return notBuilt('a tool’s settings card', tool)
}
