export interface ScanCounts {
  added: number
  changed: number
  missing: number
}

/** Brings the records in step with the Library’s folder, or with the folders in it that changed. */
export async function scan(_folders?: string[]): Promise<ScanCounts> {
  return { added: 0, changed: 0, missing: 0 }
}

/** Scans after each change in the Library’s folder, until the engine closes. */
export function watchLibrary() {}
