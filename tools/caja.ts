import { join, resolve } from 'node:path'
import { createInterface } from 'node:readline/promises'
import { CascaronChromium } from '../desktop/cascaron/chromium/CascaronChromium.ts'
import type { Escritorio } from '../desktop/cascaron/chromium/Escritorio.ts'
import { iniciarCaja } from '../desktop/principal/iniciarCaja.ts'
import { ejecutar } from '../desktop/sistema/ejecutar.ts'
import { leerAjustes } from '../server/ajustes.ts'
import { encontrarOInstalarChromium } from './chromium.ts'

// Opens the cash-register app on this machine's server. What a plain browser has no place for, the menu and the boxes
// that ask something, is in the terminal.

const ejecutable = encontrarOInstalarChromium()
if (!ejecutable) {
  console.error('No browser was found: install Chromium, or name one in CHROMIUM.')
  process.exit(1)
}
const { puerto, carpetaDatos, carpetaCliente } = leerAjustes(process.env)
const terminal = createInterface({ input: process.stdin, output: process.stdout })

const escritorio: Escritorio = {
  async preguntar({ mensaje, detalle, botones, alCerrar }) {
    const lista = botones.map((boton, lugar) => `${lugar + 1} ${boton}`).join('   ')
    const respuesta = Number(await terminal.question(`\n${mensaje}\n${detalle}\n${lista}\n> `)) - 1
    return botones[respuesta] === undefined ? alCerrar : respuesta
  },
  async guardarComo({ titulo, nombre }) {
    const ruta = await terminal.question(`\n${titulo}\nFolder for ${nombre}, or nothing:\n> `)
    return ruta.trim() ? join(resolve(ruta.trim()), nombre) : null
  },
  async abrirFuera(url) {
    await ejecutar(process.platform === 'darwin' ? 'open' : 'xdg-open', [url])
  },
  impresoras: async () => [],
}

const caja = new CascaronChromium({
  navegador: { ejecutable },
  escritorio,
  dirDatos: join(carpetaDatos, 'caja'),
  dirCopia: carpetaCliente,
})
await iniciarCaja(caja, {
  entorno: { TAVRIX_CAJA_URL: `http://demo.localhost:${puerto}`, ...process.env },
})

console.log(`The cash register is open; closing its window ends it. Its menu is here, by number:
${caja.menu.map((texto, lugar) => `  ${lugar + 1} ${texto}`).join('\n')}`)
terminal.on('line', (linea) => {
  const texto = caja.menu[Number(linea) - 1]
  if (texto) caja.elegir(texto)
})
terminal.on('SIGINT', () => caja.salir())
process.on('SIGTERM', () => caja.salir())
await caja.terminado
terminal.close()
