const EXPORT = 'export is not allowed: the result is given with out(value)'
const SKIPS = 'a loop runs once for each item, and an if skips the work for one'
const LOOP = 'write for (const item of list) { … }'

/** The statements that the language refuses, by the parser’s type. */
const REFUSED = new Map([
  [
    'FunctionDeclaration',
    'A function declaration is not allowed: the only function is the arrow function given to compute(…)',
  ],
  [
    'ClassDeclaration',
    'A class is not allowed: write each step as const name = call(…), llm(…) or another step',
  ],
  ['ImportDeclaration', 'import is not allowed: a plugin function is reached with call(…)'],
  ['ExportNamedDeclaration', EXPORT],
  ['ExportDefaultDeclaration', EXPORT],
  ['ExportAllDeclaration', EXPORT],
  [
    'TryStatement',
    'try is not allowed: a node that fails stops only what needs it, and the report says why',
  ],
  ['ThrowStatement', 'throw is not allowed: a node that fails ends the run as failed on its own'],
  [
    'ReturnStatement',
    'return is allowed only at the end of the function given to each: the result is given with out(value)',
  ],
  ['WhileStatement', `A while loop is not allowed: ${LOOP}`],
  ['DoWhileStatement', `A do loop is not allowed: ${LOOP}`],
  ['ForStatement', `A for (;;) loop is not allowed: ${LOOP}`],
  ['ForInStatement', `for … in is not allowed: ${LOOP}`],
  ['SwitchStatement', 'switch is not allowed: write if and else'],
  ['BlockStatement', 'A bare block is not allowed: remove its braces'],
  ['LabeledStatement', 'A label is not allowed: remove it'],
  ['BreakStatement', `break is not allowed: ${SKIPS}`],
  ['ContinueStatement', `continue is not allowed: ${SKIPS}`],
  ['DebuggerStatement', 'debugger is not allowed: remove it'],
  ['WithStatement', 'with is not allowed: remove it'],
])

export const NOTHING =
  'This line does nothing the program can run: write a const, a step such as call(…), an if, a for, or out(…)'

export function statementRefusal(type: string): string {
  return REFUSED.get(type) ?? NOTHING
}
