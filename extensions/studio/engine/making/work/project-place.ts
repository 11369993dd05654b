/** Where the window shows a project. */
export function projectPlace(project: string): string {
  return `#/studio/make/${project}`
}
