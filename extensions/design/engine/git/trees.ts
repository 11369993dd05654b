/** The files of one commit in a folder of their own; answers `out`. Only to be read. */
export function treeAt(_dir: string, _commit: string, _out: string): string {
  throw new Error('not here yet')
}
