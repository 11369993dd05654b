/** The form of every JSON file in a home: indented by two blanks, with a newline at the end. */
export function jsonForm(value: unknown) {
  return `${JSON.stringify(value, null, 2) ?? 'null'}\n`
}
