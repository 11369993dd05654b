import { electronPlatform } from './platform/electron.ts'
import { startShell } from './start-shell.ts'

await startShell(electronPlatform)
