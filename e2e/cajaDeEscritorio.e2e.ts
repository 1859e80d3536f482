/*
 * Runs the desktop register against a local restaurant and checks what it adds to the web page:
 * its own copy for when the network is gone, printing, notices, and a bridge object named
 * tavrixCaja. The sales tests go through a line that can be switched between passing and refusing
 * connections, while the bridge tests use a tiny HTTPS server that records each request. In both
 * cases the register is given the same TLS material as the server it talks to. Whatever a test
 * opens is closed in its finally block, the register before the line or server it depends on.
 */
import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { RedDePruebas } from '../desktop/impresion/pruebas/RedDePruebas.ts'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirEscritorio, cifrar } from './apoyo/escritorio.ts'
import { abrirLinea } from './apoyo/linea.ts'

test('the register reloads and sells from its own copy while the network is gone', async () => {
  const { sitio, atenderConCopia, ventas } = await abrirConMenu({ Torta: 180 })
  const cifrado = cifrar(new URL(sitio).hostname)
  const linea = await abrirLinea(cifrado)
  // The register gets the address of the line, not that of the site, so that switching the line
  // cuts it off while ventas can still look at the restaurant directly.
  const origen = linea.hacia(sitio)
  const escritorio = await abrirEscritorio({ entorno: { TAVRIX_CAJA_URL: origen }, cifrado })
  try {
    const { pagina } = escritorio
    const copiaLocal = () => pagina.evaluate('tavrixCaja.copiaLocal')
    const caja = await atenderConCopia(pagina, 'cajero', origen)
    await caja.abrir(500)
    expect(await copiaLocal()).toBe(false)

    linea.poner('rechaza')
    // What the page itself had put by for such an evening.
    await pagina.evaluate(`Promise.all([
      navigator.serviceWorker.getRegistrations().then((todos) => Promise.all(todos.map((uno) => uno.unregister()))),
      caches.keys().then((todos) => Promise.all(todos.map((uno) => caches.delete(uno)))),
    ])`)
    // With service workers and caches removed, a page that still loads here can come from nowhere
    // but the register's own copy.
    await pagina.reload()
    expect(await copiaLocal()).toBe(true)
    // Browsers keep storage per origin. Were the copy served under another one, the page would not
    // find its session or the sales it has stored.
    expect(new URL(pagina.url()).origin).toBe(origen)
    await caja.pedirParaLlevar('Torta')
    await caja.boton('Enviar a cocina $180.00').click()
    await caja.abrirCuenta(/^Llevar/)
    await caja.cobrarEnEfectivo(200)
    await expect(caja.aviso('Venta guardada sin internet')).toBeVisible()

    linea.poner('pasa')
    // Back on the network, the reload must return to the real site and deliver the stored sale,
    // once and already paid.
    await pagina.reload()
    expect(await copiaLocal()).toBe(false)
    await expect.poll(ventas).toEqual([{ status: 'pagado', total: 180 }])
  } finally {
    await escritorio.cerrar()
    await linea.cerrar()
  }
})

test('what a second window sold without network is sent by the first one', async () => {
  const { sitio, atenderConCopia, ventas } = await abrirConMenu({ Torta: 180 })
  const cifrado = cifrar(new URL(sitio).hostname)
  const linea = await abrirLinea(cifrado)
  const origen = linea.hacia(sitio)
  // Both windows share this data folder. The second one gets a profile of its own inside it,
  // perfil-2, which is looked at below.
  const dirDatos = await mkdtemp(join(tmpdir(), 'tavrix-caja-'))
  const registradora = { entorno: { TAVRIX_CAJA_URL: origen }, cifrado, dirDatos }
  const primera = await abrirEscritorio(registradora)
  try {
    const segunda = await abrirEscritorio(registradora)
    const caja = await atenderConCopia(segunda.pagina, 'cajero', origen)
    await caja.abrir(500)
    linea.poner('rechaza')
    await caja.pedirParaLlevar('Torta')
    await caja.boton('Enviar a cocina $180.00').click()
    await expect(caja.aviso('Guardado sin internet')).toBeVisible()
    // The second window is closed before the network returns, so it cannot send its sale itself;
    // that is left to the first.
    await segunda.cerrar()
    linea.poner('pasa')
    await expect.poll(ventas, { timeout: 90_000 }).toEqual([{ status: 'pendiente', total: 180 }])
    // The marker appears in the second window's profile once nothing waits there any more, and it
    // can come later than the order, hence the poll.
    await expect.poll(() => existsSync(join(dirDatos, 'perfil-2', 'sin-pendientes'))).toBe(true)
  } finally {
    await primera.cerrar()
    await linea.cerrar()
    await rm(dirDatos, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('a new register asks for its restaurant, and without network and copy it keeps trying', async () => {
  const { sitio } = await abrirConMenu({})
  const cifrado = cifrar(new URL(sitio).hostname)
  const linea = await abrirLinea(cifrado)
  const origen = linea.hacia(sitio)
  const entorno = { TAVRIX_DOMAIN: 'localhost' }
  // No address is configured, which brings up the question for the restaurant, and the folder for
  // the copy does not exist, so there is nothing to fall back on.
  const escritorio = await abrirEscritorio({ entorno, cifrado, dirCopia: '/no-hay' })
  try {
    const { pagina, caja } = escritorio
    const campo = pagina.getByLabel('Dirección del restaurante')
    const continuar = pagina.getByRole('button', { name: 'Continuar' })
    await campo.fill('no hay')
    await continuar.click()
    await expect(pagina.getByRole('alert')).toHaveText('Escribe el nombre o la dirección del restaurante.')
    // A leading space and a path are forgiven: the register keeps just the origin, as the check of
    // tavrixCaja.origen shows.
    await campo.fill(` ${origen}/pos`)
    await continuar.click()
    await pagina.waitForURL(`${origen}/pos`)
    expect(await pagina.evaluate('tavrixCaja.origen')).toBe(origen)

    linea.poner('rechaza')
    caja.elegir('Recargar')
    await expect(pagina.getByRole('heading', { name: 'No se pudo abrir el POS' })).toBeVisible()
    linea.poner('pasa')
    await pagina.getByRole('button', { name: 'Reintentar' }).click()
    await pagina.waitForURL(`${origen}/pos`)
  } finally {
    await escritorio.cerrar()
    await linea.cerrar()
  }
})

/** A restaurant and a stranger whose pages hold nothing but what a journey puts there. */
async function servirPaginas() {
  // Noting host and path of each request lets a test prove that a page was never asked for. The
  // title repeats the cookie header, which shows what the browser sent along, and /salto redirects
  // from the restaurant to the stranger. Port 0 lets the system choose a free one.
  const cifrado = cifrar('caja.localhost')
  const pedidas: string[] = []
  const servidor = createServer(cifrado, ({ url = '', headers: { host = '', cookie } }, respuesta) => {
    const [nombre, puerto] = host.split(':')
    pedidas.push(`${nombre}${url}`)
    if (url === '/salto') respuesta.writeHead(302, { location: `https://malo.localhost:${puerto}/` }).end()
    else respuesta.setHeader('content-type', 'text/html').end(`<title>${cookie}</title>`)
  })
  await new Promise<void>((listo) => servidor.listen(0, '127.0.0.1', listo))
  const { port } = servidor.address() as AddressInfo
  const bueno = `https://caja.localhost:${port}`
  return { cifrado, pedidas, servidor, bueno, malo: `https://malo.localhost:${port}` }
}

test('the page prints on a printer that has moved, and tells what waits', async () => {
  const { cifrado, servidor, bueno } = await servirPaginas()
  const red = new RedDePruebas()
  const entorno = { TAVRIX_CAJA_URL: bueno }
  const escritorio = await abrirEscritorio({ entorno, cifrado, equipo: red.equipo() })
  try {
    const { pagina, ventana } = escritorio
    const imprimir = (texto: string) =>
      pagina.evaluate(`tavrixCaja.imprimir('red:192.168.1.50', new TextEncoder().encode('${texto}'))`)
    await red.enchufar('192.168.1.50:9100', 'aa:bb:cc:00:00:01')
    expect(await imprimir('uno')).toEqual({ host: '192.168.1.50', port: 9100, movida: false })
    red.desenchufar('192.168.1.50:9100')
    // Another address but the same hardware address: that is how the register can tell that this
    // is the printer it has printed on before.
    await red.enchufar('192.168.1.77:9100', 'aa:bb:cc:00:00:01')
    const movida = { host: '192.168.1.77', port: 9100, movida: true }
    expect(await imprimir('dos')).toEqual(movida)
    // Emptied in place, the list then holds the attempts of the third print alone. It must go
    // straight to the new address without trying the old one first.
    red.intentos.splice(0)
    expect(await imprimir('tres')).toEqual(movida)
    expect(red.intentos).toEqual(['192.168.1.77:9100'])

    // Each message is sent twice, yet the list below expects exactly two notices, so a repeated
    // one must not pile up. The version of 30 characters is cut to its first 20.
    for (let veces = 0; veces < 2; veces++) {
      ventana.enviar('volvioInternet', null)
      ventana.enviar('actualizacionLista', { version: '1234567890'.repeat(3) })
    }
    const avisos = pagina.getByRole('status')
    await expect(avisos).toContainText(['Volvió el internet.', '(12345678901234567890). Reinicia'])
    await avisos.nth(1).getByRole('button', { name: 'Después' }).click()
    await expect(avisos).toHaveCount(1)
    // The page was first loaded without this cookie, so finding it in the title proves that the
    // button really fetched the page again.
    await pagina.evaluate(`document.cookie = 'galleta=1'`)
    await avisos.getByRole('button', { name: 'Recargar' }).click()
    await expect(pagina).toHaveTitle('galleta=1')
  } finally {
    await escritorio.cerrar()
    servidor.close()
    red.desenchufar('192.168.1.77:9100')
  }
})

test('only the page of the restaurant itself reaches the register', async () => {
  const { cifrado, pedidas, servidor, bueno, malo } = await servirPaginas()
  const escritorio = await abrirEscritorio({ entorno: { TAVRIX_CAJA_URL: bueno }, cifrado })
  try {
    const { pagina, ventana, abiertasFuera } = escritorio
    const sinPuente = 'typeof tavrixCaja'
    expect(pagina.url()).toBe(`${bueno}/pos`)
    await pagina.evaluate('tavrixCaja.version = "x"; tavrixCaja.otra = 1')
    // Neither assignment has had any effect: the page can read the bridge but not change or extend
    // it.
    expect(await pagina.evaluate('[tavrixCaja.version, tavrixCaja.otra]')).toEqual(['1.0.3', undefined])
    expect(await pagina.evaluate('tavrixCaja.impresoras()')).toEqual(['Tickets'])
    // Only the setup screen may ask for this.
    expect(await falsificar(pagina, 'guardarRestaurante')).toEqual({ ok: false, error: 'No permitido' })

    // One frame from the restaurant itself and one from the stranger: being embedded is enough to
    // go without the bridge, whatever the origin.
    for (const origen of [bueno, malo]) {
      await pagina.evaluate(`new Promise((listo) => {
        const marco = document.createElement('iframe')
        marco.src = '${origen}/marco'
        marco.onload = listo
        document.body.append(marco)
      })`)
    }
    for (const marco of pagina.frames().slice(1)) expect(await marco.evaluate(sinPuente)).toBe('undefined')
    expect(await falsificar(pagina, 'certificadoQz', { enMarco: true })).toBe('No permitido')

    const [abierta] = await Promise.all([
      pagina.context().waitForEvent('page'),
      pagina.evaluate(`void open('/otra')`),
    ])
    await abierta.waitForURL(`${bueno}/otra`)
    expect(await abierta.evaluate(sinPuente)).toBe('undefined')
    // In a window the page has opened, even the line beneath the bridge is missing, so the call
    // fails before anything could refuse it.
    expect(await falsificar(abierta, 'certificadoQz')).toContain('tavrixCanal is not defined')

    await pagina.evaluate(`void open('https://afuera.test/'); location = '${malo}/'`)
    // Sorted because the two addresses may arrive in either order. Both are handed outside instead
    // of being loaded in the register.
    await expect.poll(() => abiertasFuera.toSorted()).toEqual(['https://afuera.test/', `${malo}/`])
    await pagina.evaluate(`open('').location = '${malo}/recibo.pdf'`)
    await expect.poll(() => abiertasFuera).toContain(`${malo}/recibo.pdf`)
    // What remains is the register's page and /otra; the empty window that was sent to the
    // stranger has to be gone.
    await expect.poll(() => pagina.context().pages().length).toBe(2)
    await pagina.evaluate(`location = '/salto'`)
    // Waiting for this request first gives the next two checks their meaning: the redirect was
    // answered, and still the stranger was not asked for its page.
    await expect.poll(() => pedidas).toContain('caja.localhost/salto')
    expect(pagina.url()).toBe(`${bueno}/pos`)
    expect(pedidas).not.toContain('malo.localhost/')

    // Loaded from the application's side, the stranger does fill the window. The bridge must then
    // depend on the address shown, not on the window it once belonged to.
    ventana.cargar(`${malo}/pos`)
    await expect.poll(() => pagina.url()).toBe(`${malo}/pos`)
    expect(await pagina.evaluate(sinPuente)).toBe('undefined')
    expect(await falsificar(pagina, 'certificadoQz')).toBe('No permitido')
  } finally {
    await escritorio.cerrar()
    servidor.close()
  }
})

/** Speaks on the bridge's own line, as a script would that had broken out of the page's world into the bridge's. */
async function falsificar(pagina: Page, nombre: string, { enMarco = false } = {}): Promise<unknown> {
  const sesion = await pagina.context().newCDPSession(pagina)
  const { frameTree } = await sesion.send('Page.getFrameTree')
  const frameId = (enMarco ? frameTree.childFrames?.[0] : frameTree)?.frame.id ?? ''
  // Asking for a world by the bridge's name gives a context in which the bridge's own channel can
  // be reached, where it exists.
  const { executionContextId } = await sesion.send('Page.createIsolatedWorld', {
    frameId,
    worldName: 'tavrix-caja',
  })
  const mensaje = JSON.stringify({ tipo: 'peticion', id: 1, nombre, argumentos: ['otra', true] })
  // The receiver is set before the message goes out, or a quick answer would be lost. A refusal
  // comes back as its error text, and if the channel does not exist, the exception is turned into
  // a string, so callers compare plain values in each case.
  const { result } = await sesion.send('Runtime.evaluate', {
    contextId: executionContextId,
    expression: `new Promise((resolver) => {
      globalThis.tavrixRecibir = ({ valor, error }) => resolver(error ?? valor)
      tavrixCanal(${JSON.stringify(mensaje)})
    }).catch(String)`,
    awaitPromise: true,
    returnByValue: true,
  })
  return result.value
}
