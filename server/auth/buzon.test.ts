import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { expect, test } from 'vitest'
import { leerAjustes } from '../ajustes.ts'
import { Buzon } from './buzon.ts'

/** A mail server that takes one message for somebody who has moved, and never says goodbye. */
async function servidorDeCorreo(): Promise<{ puerto: number; dicho: Promise<string[]> }> {
  const servidor = createServer()
  const dicho = new Promise<string[]>((listo) => {
    servidor.once('connection', (conexion) => {
      const lineas: string[] = []
      let enDatos = false
      conexion.write('220 listo\r\n')
      createInterface({ input: conexion }).on('line', (linea) => {
        lineas.push(linea)
        if (enDatos && linea !== '.') return
        if (enDatos) conexion.write('250 guardado\r\n', () => listo(lineas))
        else if (linea.startsWith('EHLO'))
          conexion.write('250-hola\r\n250-8BITMIME\r\n250 AUTH PLAIN LOGIN\r\n')
        else if (linea.startsWith('AUTH')) conexion.write('235 pasa\r\n')
        else if (linea === 'DATA') conexion.write('354 adelante\r\n')
        else if (linea.startsWith('RCPT')) conexion.write('251 se mudó\r\n')
        else if (linea !== 'QUIT') conexion.write('250 bien\r\n')
        enDatos = linea === 'DATA' || (enDatos && linea !== '.')
      })
      servidor.close()
    })
  })
  await new Promise<void>((listo) => servidor.listen(0, '127.0.0.1', listo))
  return { puerto: (servidor.address() as AddressInfo).port, dicho }
}

test('a message lies readable in the outbox and reaches the mail server whole', async () => {
  const { puerto, dicho } = await servidorDeCorreo()
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-correo-'))
  const buzon = new Buzon(
    leerAjustes({
      DATOS: carpeta,
      CORREO_SERVIDOR: `smtp://fonda%40casa.test:se%3Acreto@127.0.0.1:${puerto}`,
      CORREO_REMITENTE: 'Fonda Ñandú <hola@fonda.test>',
    }),
  )
  expect(buzon.nombre).toBe('Fonda Ñandú')
  const texto = 'Contraseña:\n\nhttp://localhost/x?a=1&b=2\n.\n..fin'
  await buzon.enviar({ para: 'ana@casa.test', asunto: 'Hola\r\nBcc: todos@casa.test', texto })

  const lineas = await dicho
  const mensaje = lineas.slice(lineas.indexOf('DATA') + 1, lineas.indexOf('.'))
  expect(lineas.slice(1, lineas.indexOf('DATA'))).toEqual([
    `AUTH PLAIN ${Buffer.from('\0fonda@casa.test\0se:creto').toString('base64')}`,
    'MAIL FROM:<hola@fonda.test>',
    'RCPT TO:<ana@casa.test>',
  ])
  expect(mensaje.filter((linea) => /^(Bcc|To|From):/.test(linea))).toEqual([
    `From: =?UTF-8?B?${Buffer.from('Fonda Ñandú').toString('base64')}?= <hola@fonda.test>`,
    'To: <ana@casa.test>',
  ])
  // Lines that begin with a dot travel with one more, which the receiver takes off.
  expect(mensaje.slice(-2)).toEqual(['..', '...fin'])

  const [archivo = ''] = await readdir(join(carpeta, 'correo'))
  const guardado = await readFile(join(carpeta, 'correo', archivo), 'utf8')
  expect(guardado.split('\r\n\r\n').slice(1).join('\n\n').replaceAll('\r\n', '\n').trim()).toBe(texto)
  await rm(carpeta, { recursive: true })
})

test('what the mail server has not taken yet is sent after a restart', async () => {
  const DATOS = await mkdtemp(join(tmpdir(), 'tavrix-correo-'))
  const abrir = (puerto: number) =>
    new Buzon(
      leerAjustes({ DATOS, CORREO_SERVIDOR: `smtp://127.0.0.1:${puerto}`, CORREO_REMITENTE: 'a@b.test' }),
    )
  await abrir(1).enviar({ para: 'ana@casa.test', asunto: 'Tu enlace', texto: 'http://localhost/x' })
  const { puerto, dicho } = await servidorDeCorreo()
  abrir(puerto)
  expect(await dicho).toEqual(expect.arrayContaining(['RCPT TO:<ana@casa.test>', 'http://localhost/x']))
  await expect.poll(() => readdir(join(DATOS, 'correo-por-entregar'))).toEqual([])
  await rm(DATOS, { recursive: true })
})
