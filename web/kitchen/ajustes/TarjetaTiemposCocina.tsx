import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Copy, Timer } from 'lucide-react'
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type CampoDePin, cambiarPinCocina } from '@/kitchen/ajustes/cambiarPinCocina.ts'
import { TarjetaDeAjustes } from '@/kitchen/ajustes/TarjetaDeAjustes.tsx'
import { leerMinutos, type TiemposCocina, validarTiempos } from '@/kitchen/ajustes/tiemposCocina.ts'
import { UMBRALES_POR_OMISION } from '@/kitchen/pantalla/estadoTiempo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

interface AjustesCocina {
  readonly id: string
  readonly branch_id: string
  readonly minutos_amarillo: number | null
  readonly minutos_rojo: number | null
}

const clave = (branchId: string | null) => ['cocina-ajustes', branchId]

/** When the kitchen's screens change colour, what opens them, and where they are. */
export function TarjetaTiemposCocina() {
  const { currentBranchId: branchId, currentBranch } = useBranch()
  const {
    data: ajustes,
    isError,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: clave(branchId),
    queryFn: () => leerAjustes(branchId ?? ''),
    // Without a branch any of them would answer, and its PIN would be changed.
    enabled: branchId !== null,
    networkMode: 'always',
  })
  return (
    <TarjetaDeAjustes
      icono={Timer}
      titulo="Tiempos de la pantalla de cocina"
      texto="Cuándo cambia de color cada comanda, contando desde que entra a cocina"
    >
      {ajustes ? (
        <>
          <Tiempos ajustes={ajustes} />
          <div className="grid gap-x-10 gap-y-5 border-t pt-5 lg:grid-cols-2">
            <CambioDePin
              branchId={ajustes.branch_id}
              campo="pin_code"
              id="pin_cocina"
              etiqueta="PIN general de la pantalla de cocina"
              ayuda="Abre la pantalla con todas las comandas de esta sucursal. Cada área tiene su propio PIN arriba."
            />
            <CambioDePin
              branchId={ajustes.branch_id}
              campo="pin_expedidor"
              id="pin_expedidor"
              etiqueta="PIN del expedidor"
              ayuda={
                'Quien tacha y marca "Listo". Sin PIN de expedidor, ese modo queda apagado: ponle uno para usarlo.'
              }
            />
          </div>
          {currentBranch && <LigaDePantallas sucursal={currentBranch} />}
        </>
      ) : ajustes === null ? (
        <p className="text-sm text-muted-foreground">Esta sucursal no tiene ajustes de cocina.</p>
      ) : isError ? (
        <EstadoFallido
          titulo="No se pudieron leer los ajustes de cocina"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : (
        <Cargando />
      )}
    </TarjetaDeAjustes>
  )
}

async function leerAjustes(branchId: string): Promise<AjustesCocina | null> {
  const { data } = await clienteBackend
    .from('kitchen_settings')
    .select('id, branch_id, minutos_amarillo, minutos_rojo')
    .eq('branch_id', branchId)
    .order('created_at')
    .limit(1)
    .abortSignal(limiteDeEspera(true))
    .maybeSingle()
    .throwOnError()
  return data
}

function Tiempos({ ajustes }: { readonly ajustes: AjustesCocina }) {
  const consultas = useQueryClient()
  const guardados: TiemposCocina = {
    amarillo: ajustes.minutos_amarillo ?? UMBRALES_POR_OMISION.amarillo,
    rojo: ajustes.minutos_rojo ?? UMBRALES_POR_OMISION.rojo,
  }
  const [amarillo, setAmarillo] = useState(`${guardados.amarillo}`)
  const [rojo, setRojo] = useState(`${guardados.rojo}`)
  const [guardando, setGuardando] = useState(false)
  const tiempos = { amarillo: leerMinutos(amarillo), rojo: leerMinutos(rojo) }
  const falta = validarTiempos(tiempos)
  const igual = tiempos.amarillo === ajustes.minutos_amarillo && tiempos.rojo === ajustes.minutos_rojo

  async function guardarTiemposCocina() {
    setGuardando(true)
    const nuevos = { minutos_amarillo: tiempos.amarillo, minutos_rojo: tiempos.rojo }
    const error = await cambiarFila('kitchen_settings', ajustes.id, {
      ...nuevos,
      updated_at: new Date().toISOString(),
    })
    setGuardando(false)
    if (error) return avisar.error(`No se pudo guardar: ${mensajeDeError(error)}`)
    consultas.setQueryData(clave(ajustes.branch_id), { ...ajustes, ...nuevos })
    avisar.exito('Tiempos de cocina guardados. La pantalla de cocina los toma al recargar.')
  }

  return (
    <div className="grid gap-4">
      <div className="flex max-w-2xl flex-wrap items-end gap-x-4 gap-y-3 [&>div]:min-w-40 [&>div]:flex-1">
        <Minutos
          id="min_amarillo"
          etiqueta="Amarillo a los"
          min={1}
          max={120}
          valor={amarillo}
          onCambio={setAmarillo}
        />
        <Minutos
          id="min_rojo"
          etiqueta="Rojo (atrasada) a los"
          min={2}
          max={180}
          valor={rojo}
          onCambio={setRojo}
        />
        <Button ocupado={guardando} disabled={falta !== null || igual} onClick={guardarTiemposCocina}>
          Guardar
        </Button>
      </div>
      {falta && (
        <p role="alert" className="text-sm text-destructive">
          {falta}
        </p>
      )}
      <div>
        <LineaDeTiempo {...tiempos} />
        <p className="mt-2 text-sm text-muted-foreground">
          El rojo también es el límite que usa el panel de cocina para contar una comanda como "a tiempo".
        </p>
      </div>
    </div>
  )
}

interface MinutosProps {
  readonly id: string
  readonly etiqueta: string
  readonly min: number
  readonly max: number
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

function Minutos({ id, etiqueta, min, max, valor, onCambio }: MinutosProps) {
  return (
    <Campo id={id} etiqueta={etiqueta}>
      <span className="relative">
        <Entrada
          type="number"
          inputMode="numeric"
          min={min}
          max={max}
          value={valor}
          onChange={(evento) => onCambio(evento.target.value)}
          className="pr-14 tabular-nums"
        />
        <span className="pointer-events-none absolute inset-y-0 right-3 grid place-items-center text-sm text-muted-foreground">
          min
        </span>
      </span>
    </Campo>
  )
}

/** How long a round is of which colour. */
function LineaDeTiempo({ amarillo, rojo }: TiemposCocina) {
  const tramos = [
    ['bg-emerald-600', Math.max(amarillo, 1)],
    ['bg-yellow-400', Math.max(rojo - amarillo, 1)],
    ['bg-red-600', Math.max(Math.round((rojo || UMBRALES_POR_OMISION.rojo) / 3), 1)],
  ] as const
  return (
    <div aria-hidden className="flex h-3 max-w-lg gap-0.5 overflow-hidden rounded-full">
      {tramos.map(([color, largo]) => (
        <span key={color} className={color} style={{ flexGrow: largo }} />
      ))}
    </div>
  )
}

interface CambioDePinProps {
  readonly branchId: string
  readonly campo: CampoDePin
  readonly id: string
  readonly etiqueta: string
  readonly ayuda: string
}

function CambioDePin({ branchId, campo, id, etiqueta, ayuda }: CambioDePinProps) {
  const [pin, setPin] = useState('')
  const [cambiando, setCambiando] = useState(false)

  async function cambiar() {
    setCambiando(true)
    if (await cambiarPinCocina(branchId, campo, pin)) setPin('')
    setCambiando(false)
  }

  return (
    <Campo id={id} etiqueta={etiqueta} ayuda={ayuda}>
      <div className="flex gap-2">
        <Entrada
          type="password"
          inputMode="numeric"
          autoComplete="off"
          maxLength={6}
          placeholder="Nuevo PIN (4 a 6 números)"
          value={pin}
          onChange={(evento) => setPin(evento.target.value.replace(/\D/g, ''))}
        />
        <Button variant="outline" ocupado={cambiando} disabled={!pin} onClick={cambiar}>
          Cambiar
        </Button>
      </div>
    </Campo>
  )
}

function LigaDePantallas({ sucursal: { id, name, slug } }: { readonly sucursal: Sucursal }) {
  const liga = `${window.location.origin}/pos/cocina?pantalla=1&branch=${slug || id}`

  async function copiar() {
    try {
      await navigator.clipboard.writeText(liga)
      avisar.exito('Liga copiada')
    } catch {
      avisar.error('No se pudo copiar')
    }
  }

  return (
    <Campo
      etiqueta={`Liga de las pantallas de cocina de ${name}`}
      ayuda="Ábrela en cada tablet de cocina de esta sucursal y guárdala como favorito: así la pantalla siempre muestra las comandas de aquí."
      className="border-t pt-5"
    >
      <div className="flex gap-2">
        <Entrada readOnly value={liga} onFocus={(evento) => evento.target.select()} />
        <Button variant="outline" onClick={copiar}>
          <Copy aria-hidden />
          Copiar
        </Button>
      </div>
    </Campo>
  )
}
