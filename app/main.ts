import { messageOf } from '#packages/contracts'
import { electronPlatform } from './platform/electron.ts'
import { startShell } from './start-shell.ts'

// Nobody waits for it here: the platform is ready only once this module has come to its end.
// https://github.com/electron/electron/pull/41369
startShell(electronPlatform).catch((error) => {
  electronPlatform.showError('The Tessary couldn’t start.', messageOf(error))
  electronPlatform.quit()
})
