/** The folder that a shell says it is in, by the command “7;file://host/path”. */
export function shellFolder(command: string): string | undefined {
  const path = /^7;file:\/\/[^/]*(\/.*)$/s.exec(command)?.[1]
  if (path === undefined) return undefined
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}
