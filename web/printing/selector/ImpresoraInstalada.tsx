/*
 * Lets the user pick a printer installed on this computer, or type its name when none is listed.
 * The list is loaded on mount and again with the refresh button, both through cargar; the chosen
 * name itself lives in the parent's form.
 */
import { RefreshCw } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import type { ParteDeForma } from '@/printing/selector/ParteDeForma.ts'
import { listarImpresoras } from '@/printing/transporte/listarImpresoras.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

/** A printer that only its own computer reaches, by the name under which it is installed. */
export function ImpresoraInstalada({ idBase, valor, onCambio }: ParteDeForma) {
  // Null until the first load ends. The text field shows for null and for an empty list, but the
  // hint that nothing was found waits for a finished, empty one.
  const [instaladas, setInstaladas] = useState<readonly string[] | null>(null)
  const [cargando, setCargando] = useState(false)

  // The empty dependency list keeps this function the same between renders, so the effect below
  // loads once on mount and not after each render.
  const cargar = useCallback(async (): Promise<void> => {
    setCargando(true)
    setInstaladas(await listarImpresoras())
    setCargando(false)
  }, [])
  // The void matters: React takes what an effect returns as its cleanup, and a promise is not one.
  useEffect(() => void cargar(), [cargar])

  const { nombre } = valor
  const opciones = (instaladas ?? []).map((una) => ({ valor: una, etiqueta: una }))
  // A saved name that this computer lacks is put first with a note; without it the selector would
  // have no option for the current value.
  if (nombre && !instaladas?.includes(nombre)) {
    opciones.unshift({ valor: nombre, etiqueta: `${nombre} (no está en esta computadora)` })
  }
  return (
    <Campo
      id={`${idBase}-nombre`}
      etiqueta="Nombre de la impresora"
      ayuda={
        <>
          {instaladas?.length === 0 &&
            'No encontré impresoras aquí: abre la app Tavrix Caja (o QZ Tray) y busca, o escribe el nombre exacto. '}
          Solo imprime desde la computadora que la tiene instalada (con la app Tavrix Caja o QZ Tray).
        </>
      }
    >
      <div className="flex gap-2">
        {instaladas?.length ? (
          <Selector
            className="min-w-0"
            placeholder="Elige la impresora"
            valor={nombre || undefined}
            opciones={opciones}
            onCambio={(elegida) => onCambio({ nombre: elegida })}
          />
        ) : (
          <Entrada
            autoComplete="off"
            placeholder="Nombre de la impresora en Windows"
            value={nombre}
            onChange={(evento) => onCambio({ nombre: evento.target.value })}
          />
        )}
        <Button
          variant="outline"
          size="icon"
          title="Buscar impresoras de esta computadora"
          aria-label="Buscar impresoras de esta computadora"
          ocupado={cargando}
          onClick={cargar}
        >
          {!cargando && <RefreshCw aria-hidden />}
        </Button>
      </div>
    </Campo>
  )
}
