import { defineClient, type ExecOptions } from '#packages/engine'

/** This computer’s own programs; one that isn’t there answers with the code 127. */
export const client = defineClient({
  key: 'connector.files',
  make: (kit) => ({
    run: (command: string, args: string[], options?: ExecOptions) =>
      kit().run(command, args, options),
  }),
})
