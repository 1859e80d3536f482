import { Hono, type MiddlewareHandler } from 'hono'
import { cors } from 'hono/cors'
import { type Ajustes, ErrorDeAjuste } from './ajustes.ts'
import { crearAuth } from './auth/auth.ts'
import { cuidarBuzones } from './buzones.ts'
import { type Claves, leerOCrearClaves } from './claves.ts'
import { BaseDatos } from './database/base.ts'
import { cerrarCarpeta } from './database/cerradura.ts'
import { BaseAusente } from './database/errores.ts'
import { migrar } from './database/migraciones.ts'
import { Motor } from './database/motor/motor.ts'
import { crearDobleDeCobros, type PagoDePrueba } from './dobles/cobros.ts'
import { CAMINO_DE_DNS, crearDobleDeDns } from './dobles/dns.ts'
import { CAMINO_DE_COBROS, CAMINO_DE_TARJETAS, llavesDePrueba } from './dobles/llavesDePrueba.ts'
import { crearDobleDeTarjetas } from './dobles/tarjetas.ts'
import { avisarSinSitio, rutasDeEntrada } from './entrada.ts'
import { crearEstaticos } from './estaticos/estaticos.ts'
import { PrimeraVista } from './estaticos/primeraVista.ts'
import { crearFunciones, type Funciones } from './functions/functions.ts'
import { direccionPropia } from './functions/proyecto.ts'
import { Verificador } from './identidad.ts'
import { abrirMedios, type Medios } from './medios/medios.ts'
import { nombrarDominio } from './nombrarDominio.ts'
import { nombrarOperador } from './nombrarOperador.ts'
import type { Plataforma } from './plataforma.ts'
import { abrirPuerta, sinBase } from './puerta.ts'
import { crearRealtime } from './realtime/realtime.ts'
import { crearRest } from './rest/rest.ts'
import { Salud } from './salud.ts'
import { sembrar } from './semilla/sembrar.ts'
import { SinLeer } from './sinLeer.ts'
import { crearStorage } from './storage/storage.ts'
import { abrirTareasPeriodicas } from './tareasPeriodicas.ts'
import { vigilar } from './vigilar.ts'

export interface Servidor {
  readonly puerto: number
  readonly claves: Claves
  readonly base: BaseDatos
  cerrar(): Promise<void>
}

const expuestas = ['*', 'content-range', 'content-profile', 'x-total-count']
const responderPreguntaPrevia = cors({ origin: '*', exposeHeaders: expuestas })

/**
 * Pages of any origin may call the interfaces; a project's functions decide that for themselves. The answer is marked
 * when it is ready: marked before, it would be taken apart and copied on its way out.
 */
const abierta: MiddlewareHandler = async (c, seguir) => {
  if (c.req.method === 'OPTIONS') return responderPreguntaPrevia(c, seguir)
  await seguir()
  c.res.headers.set('access-control-allow-origin', '*')
  c.res.headers.set('access-control-expose-headers', expuestas.join(','))
}

/**
 * Opens the database, brings it up to date and serves everything on one port. What has to be made before, such as the
 * client, `preparar` makes once folder and port are ours: made earlier, it would take the place of a running server's.
 */
export async function abrirServidor(
  ajustes: Ajustes,
  preparar?: (claves: Claves) => Promise<void>,
): Promise<Servidor> {
  // What has been opened is closed again in reverse order: at the end, or when a later step fails.
  const abiertos = new AsyncDisposableStack()
  try {
    const claves = await leerOCrearClaves(ajustes.carpetaDatos, ajustes.claveDemo)
    if (!ajustes.baseAjena) abiertos.defer(await cerrarCarpeta(ajustes.carpetaDatos))
    // The port comes before the data: when another program has it, nothing has been touched.
    const estaticos = crearEstaticos(ajustes)
    const sinLeer = new SinLeer()
    const puerta = await abrirPuerta(ajustes, sinLeer, crearEspera(estaticos).fetch)
    abiertos.defer(puerta.cerrar)
    await preparar?.(claves)

    const motor = ajustes.baseAjena ? null : await Motor.abrir(`${ajustes.carpetaDatos}/base`)
    abiertos.defer(async () => motor?.cerrar())
    const base = await BaseDatos.abrir(motor?.destino ?? ajustes.baseAjena ?? {})
    abiertos.defer(() => base.cerrar())
    const plataforma: Plataforma = { ajustes, claves, base, verificador: new Verificador(claves), sinLeer }
    await ponerAlDia(plataforma)
    abiertos.defer(await abrirTareasPeriodicas(base))
    abiertos.defer(cuidarBuzones(ajustes.carpetaDatos))

    const salud = new Salud(base)
    abiertos.defer(() => salud.cerrar())
    const funciones = crearFunciones(plataforma)
    abiertos.defer(() => funciones.cerrar())
    const medios = await abrirMedios(plataforma)
    abiertos.defer(async () => medios?.cerrar())
    const realtime = await crearRealtime(plataforma)
    abiertos.defer(() => realtime.cerrar())
    const vestidos = crearEstaticos(ajustes, new PrimeraVista(base, ajustes.carpetaCliente))
    // Whoever asks while the rooms are being closed is to come again: a function would begin what it cannot end.
    abiertos.defer(
      puerta.abrir(
        crearRutas(plataforma, { funciones, medios, salud }, vestidos, puerta.puerto).fetch,
        realtime,
      ),
    )
    const direccion = direccionPropia(ajustes, puerta.puerto)
    // Somebody may have paid by card, and nobody cooks.
    abiertos.defer(
      vigilar(base, direccion, {
        pendientes: 'privado.pagos_pendientes',
        funcion: 'revisar-pagos',
        cadaMs: 2 * 60_000,
      }),
    )
    // A restaurant's own domain may have stopped leading here, and its visits with it.
    abiertos.defer(
      vigilar(base, direccion, {
        pendientes: 'privado.dominios_pendientes',
        funcion: 'dominio-propio',
        cuerpo: { accion: 'vigilar' },
        cadaMs: 5 * 60_000,
      }),
    )
    // What card terminals kept of each payment is known by their service alone.
    abiertos.defer(
      vigilar(base, direccion, {
        pendientes: 'privado.lecturas_pendientes',
        funcion: 'mp-sync',
        cuerpo: { accion: 'vigilar' },
        cadaMs: 15 * 60_000,
      }),
    )
    return { puerto: puerta.puerto, claves, base, cerrar: () => abiertos.disposeAsync() }
  } catch (causa) {
    await abiertos.disposeAsync()
    throw causa
  }
}

const versionMinima = 15
const turnoDeMigrar = 4_100_000

/** Several servers may start on one database: each waits until the one before it is done. */
async function ponerAlDia(plataforma: Plataforma): Promise<void> {
  const { ajustes, base } = plataforma
  await base.transaccion(async (turno) => {
    const [servidor] = await turno.consultar<{ version: number }>(
      `select current_setting('server_version_num')::int / 10000 as version, pg_advisory_xact_lock($1)`,
      [turnoDeMigrar],
    )
    if (servidor && servidor.version < versionMinima) {
      throw new ErrorDeAjuste(
        `BASE_DE_DATOS leads to a PostgreSQL ${servidor.version}: ${versionMinima} or newer is needed.`,
      )
    }
    await migrar(base, ajustes.carpetaSupabase)
    await nombrarDominio(turno, ajustes.sitio)
    // The roles may have been made by another database of the same server, for an account with more rights.
    const [cuenta] = await turno.consultar<{ basta: boolean }>(
      `select bool_and(pg_has_role(rol, 'member')) as basta from unnest('{anon,authenticated,service_role}'::name[]) rol`,
    )
    if (!cuenta?.basta) throw new ErrorDeAjuste('The account in BASE_DE_DATOS must be a superuser.')
    if (ajustes.cargarDemo) await sembrar(plataforma)
    // The demo brings its own operator, whom people try the console with.
    if (ajustes.operador && !ajustes.cargarDemo) await anunciarOperador(base, ajustes.operador)
  })
}

/** Whoever set the address finds in the log why the console does not let him in. */
async function anunciarOperador(base: BaseDatos, operador: string): Promise<void> {
  const { nombrado, correos } = await base.transaccion((tx) => nombrarOperador(tx, operador))
  if (nombrado) {
    console.log(`${operador} runs the platform now, and makes his password under /restablecer.`)
  } else if (correos.length > 0) {
    console.log(`Who runs the platform: ${correos.join(', ')}. They add others under /plataforma.`)
  }
}

/** While the database opens, pages load already; what they ask of the backend has to come again. */
function crearEspera(estaticos: Hono): Hono {
  return new Hono()
    .get('/healthz', sinBase)
    .all('/:sala/v1/*', abierta, sinBase)
    .all('/api/medios/*', abierta, sinBase)
    .route('/', estaticos)
}

function crearRutas(
  plataforma: Plataforma,
  {
    funciones,
    medios,
    salud,
  }: { readonly funciones: Funciones; readonly medios: Medios | null; readonly salud: Salud },
  estaticos: Hono,
  puerto: number,
): Hono {
  const { base } = plataforma
  const raiz = new Hono()
  raiz.onError((causa, c) => {
    if (causa instanceof BaseAusente) return sinBase()
    // An upload that its sender broke off is no error of ours.
    if (!c.req.raw.signal.aborted) console.error(`${c.req.method} ${c.req.path}:`, causa)
    return c.json({ message: 'Internal server error' }, 500)
  })
  if (!plataforma.ajustes.sitio) raiz.use(avisarSinSitio())
  // Only what stands in front of this server knows of encryption. Without this a browser asks in the clear first, and
  // whoever runs the Wi-Fi answers. A month, since a restaurant may take its domain to a host without encryption.
  raiz.use(async (c, seguir) => {
    await seguir()
    if (c.req.header('x-forwarded-proto') === 'https')
      c.header('strict-transport-security', 'max-age=2592000')
  })
  raiz.route('/', rutasDeEntrada)
  raiz.get('/healthz', async (c) =>
    base.disponible && (await salud.guardaPedidos()) ? c.text('ok') : sinBase(),
  )
  raiz.route('/functions/v1', funciones.rutas)
  raiz.route(
    CAMINO_DE_TARJETAS,
    crearDobleDeTarjetas({
      ...llavesDePrueba(plataforma.claves),
      avisar: (body, firma) =>
        fetch(`${direccionPropia(plataforma.ajustes, puerto)}/functions/v1/stripe-webhook`, {
          method: 'POST',
          headers: { 'content-type': 'application/json', 'stripe-signature': firma },
          body,
        }),
    }),
  )
  const { llave } = llavesDePrueba(plataforma.claves)
  raiz.route(
    CAMINO_DE_COBROS,
    crearDobleDeCobros(async (portador) => {
      const [suya, empresa] = portador.split('/')
      if (suya !== llave || !empresa) return null
      // The demo's seed brings this function, and a copy that was opened again has none.
      const [demo] = await base.consultar<{ falta: boolean }>(
        `select to_regproc('prueba.pagos') is null as falta`,
      )
      if (demo?.falta) return { yo: empresa, pagos: [] }
      const pagos = await base.consultar<{ pago: PagoDePrueba }>('select pago from prueba.pagos($1) pago', [
        empresa,
      ])
      return { yo: empresa, pagos: pagos.map(({ pago }) => pago) }
    }),
  )
  // Anybody may write there whose a domain is: it is for trying the demo, never for restaurants that work.
  if (plataforma.ajustes.cargarDemo) raiz.route(CAMINO_DE_DNS, crearDobleDeDns())
  const salas = {
    '/rest/v1': crearRest(plataforma),
    '/auth/v1': crearAuth(plataforma),
    '/storage/v1': crearStorage(plataforma),
  }
  for (const [camino, sala] of Object.entries(salas)) {
    raiz.use(`${camino}/*`, abierta, async (_, seguir) => (base.disponible ? seguir() : sinBase()))
    raiz.route(camino, sala)
    raiz.all(`${camino}/*`, (c) => c.json({ message: 'Not found' }, 404))
  }
  if (medios) {
    raiz.use('/api/medios/*', abierta)
    raiz.route('/api/medios', medios.servicio)
    raiz.route('/medios', medios.archivos)
  }
  raiz.route('/', estaticos)
  return raiz
}
