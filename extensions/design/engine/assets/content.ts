export interface ContentFile {
  /** Its name in `src/data/`. */
  file: string
  /** Rows of a list, or fields of a record. */
  rows: number
  /** Undefined when it isn’t JSON. */
  value: unknown
}

/** The sample content that screens list. */
export function dataFiles(_dir: string): ContentFile[] {
  throw new Error('not here yet')
}

/** Lines on content that only fills space. */
export function placeholderProblems(_file: string, _text: string): string[] {
  throw new Error('not here yet')
}

/** Answers the written path, "src/data/<name>.json". */
export function setData(_dir: string, _file: string, _value: unknown): string {
  throw new Error('not here yet')
}
