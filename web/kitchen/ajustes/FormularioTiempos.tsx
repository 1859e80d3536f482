import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { cambiarFila } from '@/core/backend/filas.ts'
import { mismosDatos } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { type AjustesCocina, claveDeAjustes } from '@/kitchen/ajustes/ajustesCocina.ts'
import { leerMinutos, type TiemposCocina, validarTiempos } from '@/kitchen/ajustes/tiemposCocina.ts'
import { UMBRALES_POR_OMISION } from '@/kitchen/pantalla/estadoTiempo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

/** When the kitchen's screens change colour. */
export function FormularioTiempos({ ajustes }: { readonly ajustes: AjustesCocina }) {
  const consultas = useQueryClient()
  const guardados: TiemposCocina = {
    amarillo: ajustes.minutos_amarillo ?? UMBRALES_POR_OMISION.amarillo,
    rojo: ajustes.minutos_rojo ?? UMBRALES_POR_OMISION.rojo,
  }
  const [amarillo, setAmarillo] = useState(`${guardados.amarillo}`)
  const [rojo, setRojo] = useState(`${guardados.rojo}`)
  const tiempos = { amarillo: leerMinutos(amarillo), rojo: leerMinutos(rojo) }
  const falta = validarTiempos(tiempos)
  const igual = tiempos.amarillo === ajustes.minutos_amarillo && tiempos.rojo === ajustes.minutos_rojo

  usePreguntarPorCambios(!mismosDatos(tiempos, guardados))

  const [guardando, guardarTiemposCocina] = useTarea(async () => {
    const nuevos = { minutos_amarillo: tiempos.amarillo, minutos_rojo: tiempos.rojo }
    const error = await cambiarFila('kitchen_settings', ajustes, nuevos)
    if (error) return avisar.error(`No se pudo guardar: ${mensajeDeError(error)}`)
    consultas.setQueryData(claveDeAjustes(ajustes.branch_id), { ...ajustes, ...nuevos })
    avisar.exito('Tiempos de cocina guardados. La pantalla de cocina los toma al recargar.')
  })

  return (
    <div className="grid gap-4">
      <div className="flex max-w-2xl flex-wrap items-end justify-end gap-x-4 gap-y-3 [&>div]:min-w-32 [&>div]:flex-1">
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
