import { verify, X509Certificate } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { equipoWindows } from '../pruebas/equipoWindows.ts'
import type { CuadroMensaje } from '../sistema/CuadroMensaje.ts'
import { asegurarConfianzaQz, type ConfigConQz } from './asegurarConfianzaQz.ts'
import { cargarOCrear } from './cargarOCrear.ts'
import { copiarElevado } from './copiarElevado.ts'
import { crearCertificado } from './crearCertificado.ts'
import { firmar } from './firmar.ts'

let carpeta: string

beforeEach(() => {
  carpeta = mkdtempSync(join(tmpdir(), 'tavrix-prueba-'))
})

afterEach(() => rmSync(carpeta, { recursive: true }))

test('the certificate answers for itself and for the signatures of its register', () => {
  const { certPem, llave, huella, rutaCert } = cargarOCrear(join(carpeta, 'qz'))
  const certificado = new X509Certificate(certPem)
  expect(certificado.verify(certificado.publicKey)).toBe(true)
  expect(certificado.ca).toBe(true)
  expect(certificado.subject).toMatch(/^C=MX\nO=Tavrix\nCN=Tavrix Caja [\dA-F]{6}$/)
  expect(certificado.issuer).toBe(certificado.subject)
  expect(certificado.publicKey.asymmetricKeyDetails).toMatchObject({
    modulusLength: 2048,
    publicExponent: 65537n,
  })
  expect(huella).toMatch(/^[\da-f]{40}$/)
  expect(readFileSync(rutaCert, 'utf8')).toBe(certPem)

  const resumen = 'ab'.repeat(32)
  const firma = Buffer.from(firmar(llave, resumen), 'base64')
  expect(verify('sha512', Buffer.from(resumen), certificado.publicKey, firma)).toBe(true)
})

test('it is valid from yesterday for whole years, beyond 2050 too', () => {
  const validez = (anios: number) => {
    const { certPem } = crearCertificado({ cn: 'Caja', anios }, Date.UTC(2026, 2, 1, 12))
    const { validFromDate, validToDate } = new X509Certificate(certPem)
    return [validFromDate, validToDate].map((fecha) => fecha.toISOString())
  }
  expect(validez(20)).toEqual(['2026-02-28T12:00:00.000Z', '2046-02-28T12:00:00.000Z'])
  expect(validez(24)).toEqual(['2026-02-28T12:00:00.000Z', '2050-02-28T12:00:00.000Z'])
})

test('the pair is kept as long as it is whole', () => {
  const [llave, cert] = [join(carpeta, 'caja-qz.key'), join(carpeta, 'caja-qz.crt')]
  const huella = () => cargarOCrear(carpeta).huella
  const primera = huella()
  expect(huella()).toBe(primera)
  if (process.platform !== 'win32') expect(statSync(llave).mode & 0o777).toBe(0o600)

  rmSync(cert)
  const segunda = huella()
  writeFileSync(llave, crearCertificado({ cn: 'Otra' }).llavePem)
  const tercera = huella()
  writeFileSync(cert, readFileSync(cert, 'utf8').slice(0, 500))
  expect(new Set([primera, segunda, tercera, huella()]).size).toBe(4)
})

test('only a certificate reaches the administrator', async () => {
  const nadie = () => Promise.reject(new Error('Nothing may run'))
  expect(await copiarElevado({ carpeta, certPem: "'; Remove-Item C:\\ #" }, nadie)).toBe(false)
  expect(await copiarElevado({ carpeta, certPem: '' }, nadie)).toBe(false)
})

test('QZ Tray comes to trust the register when somebody agrees, and is not asked about twice', async () => {
  const cert = cargarOCrear(join(carpeta, 'qz'))
  const { huella } = cert
  const programas = join(carpeta, "Ana's ‘Programas’")
  const override = join(programas, 'QZ Tray', 'override.crt')
  let config: ConfigConQz & { address?: string } = { address: 'asador' }
  let administrador: 'acepta' | 'rechaza' = 'rechaza'
  let respuesta = 1
  const cuadros: CuadroMensaje[] = []

  const asegurar = async (forzar: boolean, equipo = equipoWindows(carpeta, () => administrador)) => {
    const resultado = await asegurarConfianzaQz({
      cert,
      forzar,
      equipo,
      entorno: { ProgramFiles: programas },
      paginaQz: 'https://qz.test',
      leerConfig: () => config,
      guardarConfig: (nueva) => {
        config = nueva
      },
      dialog: async (cuadro) => {
        cuadros.push(cuadro)
        return cuadro.tipo === 'pregunta' ? respuesta : 0
      },
    })
    return [resultado, ...cuadros.splice(0).map(({ mensaje }) => mensaje)]
  }
  const PREGUNTA = 'Registrar la impresión de esta Caja en QZ Tray'

  expect(await asegurar(true, { ...equipoWindows(carpeta), plataforma: 'linux' })).toEqual(['no_windows'])
  expect(await asegurar(false)).toEqual(['sin_qz'])
  expect(await asegurar(true)).toEqual(['sin_qz', 'QZ Tray no está instalado en esta PC'])

  mkdirSync(join(programas, 'QZ Tray'), { recursive: true })
  writeFileSync(join(programas, 'QZ Tray', 'qz-tray.jar'), '')
  expect(await asegurar(false)).toEqual(['pospuesto', PREGUNTA])
  expect(config).toEqual({ address: 'asador', qz: { huella, pospuesto: true } })
  expect(await asegurar(false)).toEqual(['pospuesto'])

  respuesta = 0
  writeFileSync(override, 'de otro')
  expect(await asegurar(true)).toEqual(['fallo', PREGUNTA, 'No se registró el certificado'])
  expect(readFileSync(override, 'utf8')).toBe('de otro')
  expect(config.qz).toEqual({ huella, pospuesto: true })

  administrador = 'acepta'
  expect(await asegurar(true)).toEqual(['registrado', PREGUNTA, 'Listo. Reinicia QZ Tray'])
  expect(readFileSync(override, 'utf8')).toBe(cert.certPem)
  const respaldo = readdirSync(join(programas, 'QZ Tray')).find((nombre) => nombre.includes('.respaldo-'))
  expect(readFileSync(join(programas, 'QZ Tray', respaldo ?? ''), 'utf8')).toBe('de otro')
  expect(config).toEqual({ address: 'asador', qz: { huella } })

  config = {}
  writeFileSync(override, cert.certPem.replaceAll('\n', '\r\n  '))
  expect(await asegurar(true)).toEqual(['instalado'])
  expect(config).toEqual({ qz: { huella } })
})
