// Notes a component’s name on its function, for the marks that its elements carry.
globalThis.__dsgMark = (component, name) => {
  if (typeof component === 'function') component.__dsg ??= name
}

globalThis.__screen = (id) => {
  const { screens } = globalThis.__S
  if (!Object.hasOwn(screens, id)) throw new Error(`There is no screen ${id}.`)
  const functions = Object.values(screens[id]).filter((value) => typeof value === 'function')
  const component = screens[id].default ?? functions[0]
  if (!component) throw new Error('The screen has no default export.')
  return component
}
