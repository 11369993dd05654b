// Notes a component’s name on its function, for the marks that its elements carry.
globalThis.__dsgMark = (component, name) => {
  if (typeof component === 'function') component.__dsg ??= name
}
