// Where each thread begins, in plain JavaScript: one that took out types by itself would hold 12 MB more.
import { registerHooks } from 'node:module'
import { workerData } from 'node:worker_threads'

const { propios } = workerData
registerHooks({
  load(url, contexto, seguir) {
    const source = propios.get(url)
    return source === undefined ? seguir(url, contexto) : { source, format: 'module', shortCircuit: true }
  },
})
await import('./hilo.ts')
