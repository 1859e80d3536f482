/*
 * Lays out the buttons by variant, size and state, next to an icon button and a quantity control.
 * Only the quantity is live.
 */
import { Plus, Printer } from 'lucide-react'
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'

/**
 * The const assertion keeps each name as a literal type, so it can be passed as a variant; a plain
 * string array would lose that. The names also serve as React keys and must not repeat.
 */
const VARIANTES = [
  'default',
  'brand',
  'slate',
  'secondary',
  'outline',
  'ghost',
  'destructive',
  'link',
] as const

export function MuestraBotones() {
  // The control reports a difference, not the new amount: from 2, a change of -1 gives 1, the
  // minimum it is told.
  const [cantidad, setCantidad] = useState(2)
  return (
    <Apartado titulo="Botones">
      <div className="flex flex-wrap items-center gap-2">
        {VARIANTES.map((variante) => (
          <Button key={variante} variant={variante}>
            Cobrar
          </Button>
        ))}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button size="sm">Chico</Button>
        <Button>
          <Plus aria-hidden />
          Nuevo platillo
        </Button>
        <Button size="lg">Cobrar $486.00</Button>
        <BotonIcono icono={Printer} etiqueta="Imprimir" />
        <ControlCantidad
          cantidad={cantidad}
          minimo={1}
          onCambio={(cambio) => setCantidad(cantidad + cambio)}
        />
        <Button disabled>Apagado</Button>
        <Button ocupado>Guardando…</Button>
        <Button ocupado variant="outline">
          Enviando…
        </Button>
      </div>
    </Apartado>
  )
}
