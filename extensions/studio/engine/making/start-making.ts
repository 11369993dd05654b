import { startUploadSweep } from './media/upload-deletes.ts'
import { startPriceRefresh } from './prices/refresh.ts'
import { sweepInputs } from './records/sounds.ts'
import { startRunner } from './runner/start-runner.ts'
import { startRequestLog } from './services/request-log.ts'

/** Before the door opens, so nothing here waits for a service or for the keychain. */
export async function startMaking() {
  startRequestLog()
  await sweepInputs()
  startRunner()
  startUploadSweep()
  startPriceRefresh()
}
