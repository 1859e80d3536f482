import type { AuthChangeEvent, Session } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { borrarSesionGuardada, seguirSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { leerConexion, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { espaciar } from '@/core/conexion/espaciar.ts'
import {
  borrarPermisoSinConexion,
  guardarPermisoSinConexion,
  leerPermisoSinConexion,
} from '@/core/conexion/permisoGuardado.ts'
import { evaluarPermiso } from '@/core/conexion/permisoSinConexion.ts'
import { borrarCopiasLocales } from '@/core/local/borrarCopiasLocales.ts'
import { desvincularPush } from '@/core/sesion/avisosDelTelefono.ts'
import {
  cambiaDeManos,
  type EstadoSesion,
  porConfirmar,
  resumirSesion,
  segunPermiso,
  trasEvento,
  trasLectura,
} from '@/core/sesion/EstadoSesion.ts'
import { esPantalla } from '@/core/sesion/esPantalla.ts'
import { leerPuesto } from '@/core/sesion/leerPuesto.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

/** How long somebody who opens the page waits for the backend before the work begins with the permit. */
const PACIENCIA_AL_ABRIR_MS = 4_000
/** The page itself may have taken that long on a dead line; a backend that is there still gets this long to answer. */
const PACIENCIA_MINIMA_MS = 2_000
const ENTRE_CONFIRMACIONES_MS = 20_000

/** Keeps the signed-in person, on line and off: it carries out what `EstadoSesion` decides. */
export class ControlSesion {
  #estado: EstadoSesion = { fase: 'iniciando' }
  #ultimaLectura = 0
  readonly #oyentes = new Oyentes()
  readonly #olvidarDatos: () => void
  readonly #confirmarConPausa = espaciar(() => this.confirmar(), ENTRE_CONFIRMACIONES_MS)

  /** `olvidarDatos` drops what the page has loaded; it runs before anybody learns of the new person. */
  constructor(olvidarDatos: () => void) {
    this.#olvidarDatos = olvidarDatos
  }

  readonly leer = (): EstadoSesion => this.#estado

  readonly suscribir = this.#oyentes.suscribir

  /** Follows the session until the returned function is called. */
  readonly iniciar = (): (() => void) => {
    const { data } = clienteBackend.auth.onAuthStateChange((evento, sesion) => this.#recibir(evento, sesion))
    const dejarSesion = seguirSesionGuardada((sesion) =>
      this.#recibir(sesion ? 'TOKEN_REFRESHED' : 'SIGNED_OUT', sesion),
    )
    const dejarLaRed = alVolverLaRed(() => {
      if (porConfirmar(this.#estado)) this.#confirmarConPausa.pedir()
    })
    const rescate = setTimeout(
      this.#seguirConPermiso,
      Math.max(PACIENCIA_MINIMA_MS, PACIENCIA_AL_ABRIR_MS - performance.now()),
    )
    return () => {
      data.subscription.unsubscribe()
      dejarSesion()
      dejarLaRed()
      clearTimeout(rescate)
      this.#confirmarConPausa.cancelar()
    }
  }

  readonly signIn = async (email: string, password: string): Promise<{ error: Error | null }> => {
    const { error } = await clienteBackend.auth.signInWithPassword({ email, password })
    return { error }
  }

  /** Always ends the session on this device, whether or not the backend can be told. */
  readonly signOut = async (): Promise<void> => {
    const { session, sinConexion } = resumirSesion(this.#estado)
    const conRed = navigator.onLine && !sinConexion
    if (conRed) await desvincularPush()
    borrarPermisoSinConexion()
    // Removed before anything that may wait for the network: meanwhile the next person signs in at this till.
    borrarSesionGuardada()
    this.#cambiar({ fase: 'cerrada' })
    void borrarCopiasLocales()
    try {
      // The client finds no session any more, so it asks nobody and only tells the other tabs.
      await clienteBackend.auth.signOut({ scope: 'local' })
    } catch (causa) {
      console.warn('[sesion] las otras pestañas no supieron de la salida', causa)
    }
    if (conRed && session) void registrarSalida(session.access_token)
  }

  /** Asks the backend for the person's restaurant and role. Only the answer to the last question counts. */
  readonly confirmar = async (): Promise<void> => {
    const userId = this.#userId()
    if (!userId) return
    const lecturaPropia = ++this.#ultimaLectura
    const permiso = evaluarPermiso(leerPermisoSinConexion(), userId)
    const lectura = await leerPuesto(userId, permiso.tipo !== 'ninguno')
    const estado = this.#estado
    if (lecturaPropia !== this.#ultimaLectura || !('sesion' in estado) || userId !== this.#userId()) return

    if (lectura.tipo === 'contestada') {
      const { companyId, role, nombre } = lectura
      const { user } = estado.sesion
      // A kitchen's tablet has no role, and its cooks go on through an outage too.
      if (companyId && (role || esPantalla(user))) {
        guardarPermisoSinConexion({
          user_id: userId,
          email: user.email ?? null,
          role: role ?? '',
          company_id: companyId,
          full_name: nombre,
        })
      } else if (resumirSesion(estado).sinConexion) {
        return this.signOut()
      } else {
        borrarPermisoSinConexion()
      }
    }
    this.#cambiar(trasLectura(estado, lectura, permiso))
    if (!porConfirmar(this.#estado)) this.#confirmarConPausa.cancelar()
    // Off line, the network's return asks again.
    else if (leerConexion().enLinea) this.#confirmarConPausa.pedir()
  }

  #recibir(evento: AuthChangeEvent, sesion: Session | null): void {
    if (!sesion) borrarPermisoSinConexion()
    const { estado, confirmar } = trasEvento(this.#estado, evento, sesion)
    this.#cambiar(estado)
    // Asked on the next turn, because the client waits for its listeners and a query would wait for the client.
    if (confirmar === 'ahora') setTimeout(this.confirmar)
    if (confirmar === 'conPausa') setTimeout(this.#confirmarConPausa.pedir)
  }

  /** Lets the person work with the permit while the backend has not answered. Its answer still counts when it comes. */
  readonly #seguirConPermiso = (): void => {
    const estado = this.#estado
    if (estado.fase !== 'confirmando') return
    const permiso = evaluarPermiso(leerPermisoSinConexion(), estado.sesion.user.id)
    if (permiso.tipo === 'ninguno') return
    marcarSinConexion()
    this.#cambiar(segunPermiso(estado.sesion, permiso))
  }

  #userId(): string | undefined {
    return resumirSesion(this.#estado).user?.id
  }

  #cambiar(estado: EstadoSesion): void {
    if (estado === this.#estado) return
    const ajeno = cambiaDeManos(this.#estado, estado)
    this.#estado = estado
    if (ajeno) this.#olvidarDatos()
    this.#oyentes.avisar()
  }
}

/** `signOut` does not wait for this: what a screen does after a sign-out would otherwise happen to the next person. */
async function registrarSalida(token: string): Promise<void> {
  const { error } = await clienteBackend.auth.admin.signOut(token, 'local').catch((error) => ({ error }))
  if (error) console.warn('[sesion] el servidor no registró la salida', error)
}
