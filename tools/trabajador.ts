import { createHash } from 'node:crypto'
import { globSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { Plugin } from 'vite'

/** What the staff's screens need besides scripts and styles. Their names stay, so a digest tells one state from the next. */
const conRevision = ['index.html', 'favicon.svg', 'fonts/*.woff2', 'sounds/sonidococina.mp3']

/**
 * Builds the service worker as `sw.js` and writes into it the list of the files that it keeps on the device. Only
 * what this build made is listed, whatever else lies in the folder.
 */
export function trabajador(fuente: string): Plugin {
  return {
    name: 'tavrix-trabajador',
    apply: 'build',
    buildStart() {
      this.emitFile({ type: 'chunk', id: resolve(fuente), fileName: 'sw.js' })
    },
    async writeBundle({ dir = '' }, archivos) {
      const salida = archivos['sw.js']
      if (salida?.type === 'chunk' && salida.imports.length > 0) {
        // Browsers would refuse such a worker without a word to anybody, and no till would open without network any
        // more.
        this.error(`The service worker must not share modules with the page: ${salida.imports.join(', ')}`)
      }
      // With the wordmark, which tickets end with.
      const precarga = Object.keys(archivos)
        .filter((nombre) => /^assets\/(.+\.(js|css)|tavrix-wordmark-\w+\.webp)$/.test(nombre))
        .map((nombre) => ({ url: `/${nombre}`, revision: null as string | null }))
      for (const nombre of globSync(conRevision, { cwd: dir }).sort()) {
        const revision = createHash('md5')
          .update(await readFile(join(dir, nombre)))
          .digest('hex')
        precarga.push({ url: `/${nombre.replaceAll('\\', '/')}`, revision })
      }
      const guion = join(dir, 'sw.js')
      const codigo = await readFile(guion, 'utf8')
      await writeFile(
        guion,
        codigo.replace('__PRECARGA__', () => JSON.stringify(precarga)),
      )
    },
  }
}
