/** Programs that bring packages past the bench; each only says what to do instead. */
const PACKAGE_PROGRAMS = ['pip', 'pip3', 'uv', 'conda']

/** Commands that answer a fixed line. */
export const SAID_COMMANDS = new Map(PACKAGE_PROGRAMS.map((name) => [name, packagesLine(name)]))

export function packagesLine(program: string): string {
  return `Packages come through lab.add_package, not ${program}: call it with each one.`
}
