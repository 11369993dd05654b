import { TessaryError } from '#packages/contracts'

/** The provider no longer has a machine’s container: somebody removed it outside the app. */
export class MachineGone extends TessaryError {
  constructor(detail?: string) {
    super('That machine is gone from this computer.', { detail, status: 409 })
  }
}
