// Throws while the module loads, so no handler gets registered.
throw new Error('no arranca')
