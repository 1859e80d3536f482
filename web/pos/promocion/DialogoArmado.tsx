/*
 * Lets the options of one product be chosen in a dialog and hands them back as a text and a list
 * of pieces. The inner component is mounted while there is a product, loads its rules and options,
 * and keeps the choice in its own state. That one choice feeds the selector, the count on the
 * confirm button and the final result, so the three agree. Nothing leaves the dialog until the
 * data is there and the choice is complete.
 */
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { idSucursalActual } from '@/core/empresa/sucursalActual.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import {
  type ArmadoElegido,
  type EleccionArmado,
  eleccionArmado,
  estadoArmado,
  textoArmado,
} from '@/menu/armado/Armado.ts'
import { SelectorArmado } from '@/menu/armado/SelectorArmado.tsx'
import { useArmado } from '@/menu/armado/useArmado.ts'
import { agotadoEnSucursal } from '@/menu/disponibilidad/agotadoEnSucursal.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/**
 * Stands in for the data while it loads, so that the count can be worked out on the first render
 * too.
 */
const SIN_REGLAS = { reglas: [], opciones: [] }

interface ProductoPorArmar {
  readonly id: string
  readonly name: string
  /** Left out in a promotion, which has a price of its own. */
  readonly price?: number | string
}

interface DialogoArmadoProps {
  /** The dialog is open while there is one. */
  readonly producto: ProductoPorArmar | null
  readonly onCerrar: () => void
  readonly onConfirmar: (armado: ArmadoElegido) => void
}

/**
 * The key ties the choice to the product: going straight from one product to another mounts a new
 * dialog with nothing chosen. Without a product the result is null, and closing drops the choice.
 */
export function DialogoArmado({ producto, ...resto }: DialogoArmadoProps) {
  return producto && <Armando key={producto.id} producto={producto} {...resto} />
}

function Armando({
  producto,
  onCerrar,
  onConfirmar,
}: DialogoArmadoProps & { readonly producto: ProductoPorArmar }) {
  // The test asks for the current branch each time it runs, so a dish sold out there does not
  // count as available.
  const { data, isError, isFetching, refetch } = useArmado(
    producto.id,
    (platillo) => !agotadoEnSucursal(platillo, idSucursalActual()),
  )
  const [eleccion, setEleccion] = useState<EleccionArmado>({})
  // Derived anew from the choice at each render. With a total of 3 and 2 chosen the button reads
  // "Falta 1", and with 1 chosen "Faltan 2".
  const { total, elegidos, completo } = estadoArmado(data ?? SIN_REGLAS, eleccion)
  // Compared with undefined, so a price of zero is still shown. Number() is there because the
  // price may come as a string.
  const precio = producto.price === undefined ? '' : `${formatearImporte(Number(producto.price))} · `

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={producto.name}
      descripcion={`${precio}${total > 0 ? `Elige ${cuantos(total, 'opción', 'opciones')}` : 'Elige tus opciones'}`}
      pie={
        <>
          <Button variant="outline" onClick={onCerrar}>
            Cancelar
          </Button>
          <Button
            disabled={!data || !completo}
            onClick={() =>
              data &&
              onConfirmar({
                texto: textoArmado(data.reglas, data.opciones, eleccion),
                piezas: eleccionArmado(data.opciones, eleccion),
              })
            }
          >
            {completo ? 'Agregar' : `${total - elegidos === 1 ? 'Falta' : 'Faltan'} ${total - elegidos}`}
          </Button>
        </>
      }
    >
      {data ? (
        <SelectorArmado {...data} eleccion={eleccion} onCambio={setEleccion} />
      ) : isError ? (
        <EstadoFallido
          titulo="No se pudieron cargar las opciones"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : (
        <Cargando>Cargando opciones…</Cargando>
      )}
    </Dialogo>
  )
}
