/*
 * Makes every element of a design. Those that a person may point at are marked: with their place
 * in a screen’s file (data-at), and the outermost one of a component with its name (data-c) and
 * plain props (data-cp).
 */

const { React } = globalThis.__R

export const Fragment = React.Fragment

export function jsxDEV(type, props, key, _isStatic, source) {
  const allProps = key === undefined ? { ...props } : { ...props, key }
  const at = source && placeOf(source)
  if (isMarked(type)) {
    if (at) allProps.__at = at
    return React.createElement(wrapperOf(type), allProps)
  }
  if (at && typeof type === 'string') allProps['data-at'] = at
  return React.createElement(type, allProps)
}

export const jsx = jsxDEV
export const jsxs = jsxDEV

/** Such as "screens/Home.tsx:12:5"; nothing for what isn’t in a screen’s file. */
function placeOf({ fileName, lineNumber, columnNumber }) {
  const file = fileName.replace(/^.*?src\//, '')
  return file.startsWith('screens/') && `${file}:${lineNumber}:${columnNumber}`
}

function isMarked(type) {
  return typeof type === 'function' && type.__dsg && !type.prototype?.isReactComponent
}

/** React keeps what it draws by its component: each needs one wrapper for good. */
const wrappers = new WeakMap()

function wrapperOf(component) {
  let wrapper = wrappers.get(component)
  if (!wrapper) {
    wrapper = ({ __at, ...props }) => withMarks(component(props), component.__dsg, props, __at)
    wrapper.displayName = component.__dsg
    wrappers.set(component, wrapper)
  }
  return wrapper
}

function withMarks(element, name, props, at) {
  if (!React.isValidElement(element) || typeof element.type !== 'string') return element
  const marks = { 'data-c': name, 'data-cp': JSON.stringify(plainProps(props)) }
  if (at && !element.props['data-at']) marks['data-at'] = at
  return React.cloneElement(element, marks)
}

const NOT_PLAIN = new Set(['className', 'style', '__at'])

function plainProps(props) {
  const plain = {}
  for (const [name, value] of Object.entries(props)) {
    if (name === 'children') {
      const words = [value].flat()
      if (words.length > 0 && words.every(isWord)) plain.children = words.join('')
    } else if (!NOT_PLAIN.has(name) && (isWord(value) || typeof value === 'boolean')) {
      plain[name] = value
    }
  }
  return plain
}

function isWord(value) {
  return typeof value === 'string' || typeof value === 'number'
}
