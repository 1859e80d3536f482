import { existsSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import type { Ajustes } from '../ajustes.ts'
import { CAMINO_DE_DNS } from '../dobles/dns.ts'
import { CAMINO_DE_COBROS, CAMINO_DE_TARJETAS, llavesDePrueba } from '../dobles/llavesDePrueba.ts'
import type { Plataforma } from '../plataforma.ts'

/** Whether the project wants callers of this function to show a valid token. Without a word from it, they must. */
export async function exigeToken(carpetaSupabase: string, nombre: string): Promise<boolean> {
  const configuracion = await readFile(join(carpetaSupabase, 'config.toml'), 'utf8').catch(
    (causa: NodeJS.ErrnoException) => {
      if (causa.code === 'ENOENT') return ''
      throw causa
    },
  )
  const secciones = configuracion.split(/^\s*\[/m)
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
    // Where messages lie while nobody carries them out of the house.
    BUZON_SMS: join(ajustes.carpetaDatos, 'sms'),
    BUZON_CORREO: join(ajustes.carpetaDatos, 'correo'),
    BUZON_PUSH: join(ajustes.carpetaDatos, 'push'),
    // The demo's restaurants collect with accounts at this server, which stands in for the card service.
    TARJETAS_DE_PRUEBA: `${direccion}${CAMINO_DE_TARJETAS}`,
    TARJETAS_DE_PRUEBA_LLAVE: tarjetas.llave,
    TARJETAS_DE_PRUEBA_FIRMA: tarjetas.firma,
    // So do their card terminals.
    COBROS_DE_PRUEBA: `${direccion}${CAMINO_DE_COBROS}`,
  }
}
