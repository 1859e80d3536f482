import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { stripTypeScriptTypes } from 'node:module'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { type Ajustes, sitioPublico } from '../ajustes.ts'
import { CAMINO_DE_DNS } from '../dobles/dns.ts'
import { CAMINO_DE_COBROS, CAMINO_DE_TARJETAS, llavesDePrueba } from '../dobles/llavesDePrueba.ts'
import type { Plataforma } from '../plataforma.ts'

/**
 * The texts of all functions and of the project's settings, by their paths. Types are taken out here, once: each thread
 * that did so itself would hold 10 MB more.
 */
export function leerFuentes(carpetaSupabase: string): ReadonlyMap<string, string> {
  const configuracion = join(carpetaSupabase, 'config.toml')
  const carpeta = join(carpetaSupabase, 'functions')
  const archivos = existsSync(carpeta)
    ? readdirSync(carpeta, { recursive: true, encoding: 'utf8' })
        .filter((nombre) => /\.(ts|js|json)$/.test(nombre))
        .map((nombre) => join(carpeta, nombre))
    : []
  if (existsSync(configuracion)) archivos.push(configuracion)
  return new Map(archivos.map((archivo) => [archivo, leerFuente(archivo)]))
}

/** A program's text without its types. */
export function leerFuente(archivo: string): string {
  const texto = readFileSync(archivo, 'utf8')
  if (!archivo.endsWith('.ts')) return texto
  try {
    return stripTypeScriptTypes(texto)
  } catch {
    // The function's thread stumbles over it in turn, and says where.
    return texto
  }
}

/** Whether the project wants callers of this function to show a valid token. Without a word from it, they must. */
export function exigeToken(configuracion: string | undefined, nombre: string): boolean {
  const secciones = (configuracion ?? '').split(/^\s*\[/m)
  const propia = secciones.find((seccion) => seccion.startsWith(`functions.${nombre}]`)) ?? ''
  return !/^\s*verify_jwt\s*=\s*false\b/m.test(propia)
}

/** Where the server reaches itself. */
export function direccionPropia({ anfitrion }: Ajustes, puerto: number): string {
  const propio = anfitrion === '0.0.0.0' || anfitrion === '::' ? '127.0.0.1' : anfitrion
  return `http://${propio.includes(':') ? `[${propio}]` : propio}:${puerto}`
}

/** What `Deno.env` shows: the project's own settings and the way back to this server. */
export function entornoDe({ ajustes, claves }: Plataforma, puerto: number): NodeJS.ProcessEnv {
  const propios = join(ajustes.carpetaSupabase, 'functions/.env')
  const direccion = direccionPropia(ajustes, puerto)
  const tarjetas = llavesDePrueba(claves)
  return {
    LLAVE_INTEGRACIONES: claves.integraciones,
    CORREO_REMITENTE: ajustes.correo.remitente,
    // Whoever tries the demo writes a domain's records here, and this server answers for it.
    ...(ajustes.cargarDemo && {
      DOMINIOS_DNS: `${direccion}${CAMINO_DE_DNS}`,
      DNS_DE_PRUEBA: `${direccion}${CAMINO_DE_DNS}`,
      DOMINIOS_ENTRADA: direccion,
    }),
    ...(existsSync(propios) ? parseEnv(readFileSync(propios, 'utf8')) : {}),
    ...process.env,
    SUPABASE_URL: direccion,
    SUPABASE_ANON_KEY: claves.publica,
    SUPABASE_SERVICE_ROLE_KEY: claves.servicio,
    // Where messages lie for whoever tries the project. A restaurant that works would take them for sent.
    ...(!sitioPublico(ajustes) && {
      BUZON_SMS: join(ajustes.carpetaDatos, 'sms'),
      BUZON_CORREO: join(ajustes.carpetaDatos, 'correo'),
      BUZON_PUSH: join(ajustes.carpetaDatos, 'push'),
    }),
    // The demo's restaurants collect with accounts at this server, which stands in for the card service.
    TARJETAS_DE_PRUEBA: `${direccion}${CAMINO_DE_TARJETAS}`,
    TARJETAS_DE_PRUEBA_LLAVE: tarjetas.llave,
    TARJETAS_DE_PRUEBA_FIRMA: tarjetas.firma,
    // So do their card terminals.
    COBROS_DE_PRUEBA: `${direccion}${CAMINO_DE_COBROS}`,
  }
}
