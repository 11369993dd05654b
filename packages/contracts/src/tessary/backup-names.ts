export const BACKUP_EXT = 'tessarybackup'

/** The name of a home’s backup file, such as "Work · The Tessary backup.tessarybackup". */
export function backupFileName(home?: string): string {
  const name = home?.replace(/[/\\:]/g, '-').trim()
  const file = `The Tessary backup.${BACKUP_EXT}`
  return name ? `${name} · ${file}` : file
}

/** Whether a backup may hold a file of that name: whatever opens one writes under these names. */
export function isBackupFile(name: string): boolean {
  return (
    /^(?:friends|invites|links|profile)\.json$/.test(name) ||
    /^(?:chats|groups)\/[A-Za-z0-9._-]{1,80}\.json$/.test(name)
  )
}
