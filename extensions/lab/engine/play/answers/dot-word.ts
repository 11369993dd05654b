/**
 * A path as sqlite3’s own commands read it. They know no doubled quote, run what follows a "|", and take
 * a "-" for an option: https://sqlite.org/cli.html
 */
export function dotWord(path: string): string {
  const file = /^[|-]/.test(path) ? `./${path}` : path
  return file.includes("'") ? `"${file.replace(/["\\]/g, '\\$&')}"` : `'${file}'`
}
