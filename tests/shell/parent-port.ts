/*
 * Runs in an engine before its own code: gives the process the port to its shell, as the desktop
 * platform’s own processes have it.
 */

if (process.send) {
  const parentPort = {
    on: (event: 'message', hear: (message: unknown) => void) =>
      process.on(event, (data) => hear({ data })),
    postMessage: (message: unknown) => process.send?.(message),
  }
  Reflect.set(process, 'parentPort', parentPort)
  // It ends with its shell, however that ended.
  process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'))
  // What the engine starts itself has none.
  process.execArgv = []
}
