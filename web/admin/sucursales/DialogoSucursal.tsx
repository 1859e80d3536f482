/*
 * Creates or edits a branch in one form, where a null `sucursal` means a new one. The fields live
 * in a single state object that the inputs patch. Saving runs in a fixed order: check the form,
 * confirm a changed slug, list what is still open if the branch is being closed, write the row,
 * then cancel the awaited orders. A step before the write can end the save with nothing stored.
 * The location part holds no coordinates of its own and hands its changes up to the same state.
 */
import { LocateFixed } from 'lucide-react'
import { useState } from 'react'
import { cambiarSucursal } from '@/admin/sucursales/cambiarSucursal.ts'
import {
  type FormularioSucursal,
  filaDeSucursal,
  llenarFormulario,
  revisarSucursal,
  slugDe,
} from '@/admin/sucursales/FormularioSucursal.ts'
import {
  cancelarEsperados,
  loQueSigueAbierto,
  renglonesDeLoAbierto,
} from '@/admin/sucursales/loQueSigueAbierto.ts'
import { PaginaPublica } from '@/admin/sucursales/PaginaPublica.tsx'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { zonasParaSucursal } from '@/admin/sucursales/zonasParaSucursal.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { idEmpresaActual, zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { coordenadaEscrita } from '@/core/mapa/coordenadas.ts'
import { avisarDeMargen } from '@/core/movil/avisarDeMargen.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { slugTexto } from '@/core/texto/slugTexto.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface DialogoSucursalProps {
  /** Null opens a new one. */
  readonly sucursal: SucursalGuardada | null
  /** The new one's place in lists: after those that are there. */
  readonly lugar: number
  /**
   * Called after a write that left nothing to repeat; it is skipped when an order could not be
   * cancelled, though the row is already stored.
   */
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoSucursal({ sucursal, lugar, onGuardado, onCerrar }: DialogoSucursalProps) {
  // Filled once, on the first render: a later change of `sucursal` does not reset what has been
  // typed.
  const [forma, setForma] = useState(() => llenarFormulario(sucursal, zonaHorariaEmpresa()))
  // Made once and kept for the life of the dialog, so pressing save again after a failure sends
  // the same id and not a second branch under a new one.
  const [id] = useState(() => sucursal?.id ?? nuevoUuid())
  const { refresh } = useTenant()
  // The stored address, against which the typed one is compared to warn that the coordinates are
  // still the old ones. It is empty for a new branch, which therefore never gets the warning.
  const antes = sucursal?.address?.trim() ?? ''
  // Merges into the latest state and not into the one of this render, because a located position
  // arrives after a wait in which other fields may have been typed.
  const cambiar = (cambios: Partial<FormularioSucursal>) => setForma((actual) => ({ ...actual, ...cambios }))
  // Value and handler for the plain text fields, which store what is typed unchanged. Name and
  // slug have handlers of their own, since typing in either can change the slug.
  const campo = (clave: 'address' | 'phone' | 'whatsapp' | 'mp_terminales' | 'resena_url') => ({
    value: forma[clave],
    onChange: ({ target }: { target: { value: string } }) => cambiar({ [clave]: target.value }),
  })

  // Unlike an edit, a new row needs its company, its place in the lists and a time zone of its
  // own: where the form gives none, the company's is written.
  function abrirSucursal() {
    const fila = filaDeSucursal(forma, null)
    return crearFila('branches', id, {
      ...fila,
      timezone: fila.timezone ?? zonaHorariaEmpresa(),
      company_id: idEmpresaActual() ?? '',
      display_order: lugar,
    })
  }

  async function guardarSucursal(): Promise<void> {
    const falta = revisarSucursal(forma)
    if (falta) return avisar.error(falta)
    // Compared in its final form and not as typed, so the question is about the value that
    // `slugDe` gives. A new branch has no earlier slug to lose and is not asked.
    const slug = slugDe(forma)
    if (sucursal && slug !== sucursal.slug) {
      const seguro = await confirmar({
        titulo: '¿Cambiar el identificador?',
        texto: `Vas a cambiar el identificador de "${sucursal.slug}" a "${slug}". La liga pública y la de la pantalla de cocina cambian. ¿Continuar?`,
        accion: 'Cambiar',
      })
      if (!seguro) return
    }
    // Truthy only when an active branch is being switched off. Editing one that is already
    // inactive, or creating one, skips both the list of open things and the cancelling.
    const cierra = sucursal?.is_active && !forma.is_active
    if (cierra) {
      // After a failure the handler returns nothing, so `queda` is undefined and the save stops
      // below: a branch is not closed while what is open in it is unknown.
      const queda = await loQueSigueAbierto(id).catch((causa: unknown) => {
        avisar.error('No se pudo ver qué sigue abierto en ella', { descripcion: mensajeDeError(causa) })
      })
      if (!queda) return
      const lista = renglonesDeLoAbierto(queda)
      // With nothing open the `||` gives true without asking; otherwise the list is shown and the
      // answer decides.
      const seguro =
        lista.length === 0 ||
        (await confirmar({
          titulo: `¿Desactivar ${sucursal.name}?`,
          texto:
            'Nadie podrá cobrar ni tomar pedidos en ella, y el sitio deja de mostrarla. Puedes activarla otra vez aquí mismo.',
          lista,
          accion: 'Desactivar',
          destructiva: true,
        }))
      if (!seguro) return
    }
    const error = await (sucursal ? cambiarSucursal(sucursal, forma) : abrirSucursal())
    // Not before: what keeps the branch open would leave its guests without their dinner.
    const cancelados = cierra && !error ? await cancelarEsperados(id) : null
    // The duplicate slug gets its own message, as typing another one cures it. `cancelados` is
    // null here, because orders are touched only after a write without error.
    if (error?.code === REPETIDA) return avisar.error('Ya existe una sucursal con ese identificador (slug)')
    if (error) return avisar.error('Error al guardar la sucursal', { descripcion: mensajeDeError(error) })
    // The row is already stored as inactive at this point, but `onGuardado` is not called. As long
    // as `sucursal` still says that it was active, saving again takes the closing path and tries
    // the cancelling once more.
    if (cancelados?.fallo) {
      avisar.error('Ya cerró, pero un pedido no se pudo cancelar: vuelve a guardar', {
        descripcion: mensajeDeError(cancelados.fallo),
      })
    } else {
      avisar.exito(sucursal ? 'Sucursal actualizada' : 'Sucursal creada')
      onGuardado()
      // The restaurant's own address and numbers may have moved with it.
      void refresh()
    }
    // Named once more: the numbers in the question went with the press that closed the branch.
    if (cancelados && cancelados.avisar.length > 0) {
      // This also runs after a partial failure, so whoever is on the list is named even if another
      // order could not be cancelled. The answer is ignored, since the list only has to be read.
      await confirmar({
        titulo: 'Avísales que su pedido se canceló',
        lista: cancelados.avisar,
        regreso: 'Listo',
      })
    }
  }

  return (
    <DialogoFormulario
      titulo={sucursal ? 'Editar Sucursal' : 'Nueva Sucursal'}
      descripcion="Cada sucursal tiene su propio inventario, ventas, caja y configuración."
      accion={sucursal ? 'Guardar' : 'Crear'}
      ancho="grande"
      onEnviar={guardarSucursal}
      onCerrar={onCerrar}
      className="items-start sm:grid-cols-2"
    >
      <Campo etiqueta="Nombre *">
        <Entrada
          autoFocus={!sucursal}
          placeholder="Ej: Sucursal Centro"
          value={forma.name}
          onChange={({ target: { value: name } }) =>
            cambiar({ name, ...(!sucursal && { slug: slugTexto(name) }) })
          }
        />
      </Campo>
      <Campo
        etiqueta="Identificador (slug)"
        ayuda={
          sucursal && forma.slug && forma.slug !== sucursal.slug ? (
            <span className="text-warning">
              Cambiarlo cambia la liga pública de la sucursal (las ligas viejas en Google dejan de funcionar)
              y la de la pantalla de cocina (…/pos/cocina?branch={sucursal.slug}). Cámbialo solo si es
              necesario.
            </span>
          ) : (
            'Se usa en enlaces públicos. Debe ser único.'
          )
        }
      >
        <Entrada
          placeholder="sucursal-centro"
          autoCapitalize="none"
          spellCheck={false}
          value={forma.slug}
          onChange={({ target }) => cambiar({ slug: slugTexto(target.value) })}
        />
      </Campo>
      <Campo etiqueta="Teléfono">
        <Entrada type="tel" {...campo('phone')} />
      </Campo>
      <Campo etiqueta="WhatsApp">
        <Entrada type="tel" placeholder="5215512345678" {...campo('whatsapp')} />
      </Campo>
      <PaginaPublica forma={forma} onCambio={cambiar} />
      <Campo
        etiqueta="Liga para dejar reseña en Google"
        ayuda="Cópiala desde tu Perfil de Negocio de Google (Pedir reseñas). Sale como QR en la cuenta que el mesero enseña al cliente."
      >
        <Entrada
          type="url"
          autoComplete="off"
          maxLength={2000}
          placeholder="https://g.page/r/…/review"
          {...campo('resena_url')}
        />
      </Campo>
      <Campo
        etiqueta="Terminales Mercado Pago"
        ayuda="Número de serie de cada terminal Point de esta sucursal (separados por coma). Así los cobros sin pedido ligado se cargan a la sucursal correcta."
      >
        <Entrada maxLength={2000} placeholder="N950NCB123456789" {...campo('mp_terminales')} />
      </Campo>
      <Campo etiqueta="Dirección" className="sm:col-span-2">
        <Entrada maxLength={1000} {...campo('address')} />
      </Campo>
      <Ubicacion
        lat={forma.lat}
        lng={forma.lng}
        cerca={forma.checar_cerca}
        deAntes={antes !== '' && forma.address.trim() !== antes && forma.lat === String(sucursal?.lat)}
        onCambio={cambiar}
      />
      <Campo etiqueta="Zona horaria">
        <Selector
          valor={forma.timezone || undefined}
          onCambio={(timezone) => cambiar({ timezone })}
          opciones={zonasParaSucursal(zonaHorariaEmpresa(), forma.timezone).map((zona) => ({
            valor: zona,
            etiqueta: zona,
          }))}
        />
      </Campo>
      <Campo
        etiqueta="Sucursal activa"
        ayuda="Las inactivas no aparecen para operar."
        className="rounded-xl border p-4 pr-20"
      >
        <Interruptor
          valor={forma.is_active}
          onCambio={(is_active) => cambiar({ is_active })}
          className="absolute top-4 right-4"
        />
      </Campo>
    </DialogoFormulario>
  )
}

interface UbicacionProps {
  readonly lat: string
  readonly lng: string
  readonly cerca: boolean
  /** Another address has been typed, and it stands where it stood. */
  readonly deAntes: boolean
  readonly onCambio: (cambios: Partial<Pick<FormularioSucursal, 'lat' | 'lng' | 'checar_cerca'>>) => void
}

function Ubicacion({ lat, lng, cerca, deAntes, onCambio }: UbicacionProps) {
  const [buscando, usarMiUbicacion] = useTarea(async () => {
    if (!navigator.geolocation) return avisar.error('Tu dispositivo no soporta geolocalización')
    const lugar = await pedirUbicacion()
    if (!lugar) return avisar.error('No se pudo obtener la ubicación (revisa permisos)')
    // Six decimals are about eleven centimetres of latitude: 19.43260771 becomes "19.432608". Both
    // coordinates go in one patch, so the position is never half old and half new.
    onCambio({ lat: lugar.lat.toFixed(6), lng: lugar.lng.toFixed(6) })
    // The position is kept either way; the success message appears only when `avisarDeMargen`
    // gives a truthy answer for its margin.
    if (avisarDeMargen(lugar.margen)) avisar.exito('Ubicación capturada')
  })

  return (
    <fieldset className="grid min-w-0 grid-cols-2 gap-4 rounded-xl border p-4 sm:col-span-2">
      <legend className="sr-only">Ubicación</legend>
      <div className="col-span-2 flex flex-wrap items-center justify-between gap-3">
        <p className="font-medium">Ubicación</p>
        <Button variant="outline" ocupado={buscando} onClick={usarMiUbicacion}>
          {!buscando && <LocateFixed aria-hidden />}
          Usar mi ubicación
        </Button>
      </div>
      <Campo etiqueta="Latitud">
        <Entrada value={lat} onChange={({ target }) => onCambio(coordenadaEscrita('lat', target.value))} />
      </Campo>
      <Campo etiqueta="Longitud">
        <Entrada value={lng} onChange={({ target }) => onCambio(coordenadaEscrita('lng', target.value))} />
      </Campo>
      <p className={unirClases('col-span-2 text-sm', deAntes ? 'text-warning' : 'text-muted-foreground')}>
        {deAntes
          ? 'Todavía es la de antes: si la sucursal se mudó, cámbiala aquí o en el mapa de “Zona de reparto”.'
          : 'De aquí se mide hasta dónde repartes, y dónde está tu personal al registrar su entrada.'}
      </p>
      <div className="col-span-2">
        <Casilla valor={cerca} onCambio={(checar_cerca) => onCambio({ checar_cerca })}>
          El personal solo puede registrar su entrada a unos 50 m de aquí
        </Casilla>
      </div>
    </fieldset>
  )
}
