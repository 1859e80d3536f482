/*
 * Shows what a till needs: an amount received with its change, a code typed on a number pad and a
 * long grid of products to pick from. Three separate states drive the three columns, and the
 * amounts go through the same formatter.
 */
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { leerImporte } from '@/ui/importe.ts'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'
import { TecladoNumerico } from '@/ui/TecladoNumerico.tsx'

const PLATILLOS = [
  'Tacos al pastor',
  'Arrachera al carbón',
  'Enchiladas suizas con pollo deshebrado',
  'Pozole',
]
/**
 * Fifteen thousand rows give the virtual grid something to prove. They are built once, outside the
 * component, so typing does not rebuild them. Index 29 gives dish 29 % 4 = 1, named "Arrachera al
 * carbón 30", at 40 + 203 % 200 = 43. Prices stay between 40 and 239.
 */
const PRODUCTOS = Array.from({ length: 15_000 }, (_, i) => ({
  id: String(i),
  nombre: `${PLATILLOS[i % PLATILLOS.length]} ${i + 1}`,
  precio: 40 + ((i * 7) % 200),
}))

export function MuestraCaja() {
  // Kept as the text that was typed and turned into a number only to work out the change. Against
  // a total of 486, 500 gives 14, while 400 would give -86 and is held at 0.
  const [recibido, setRecibido] = useState('')
  // Shown as one dot for each character, so "123" becomes three dots. An empty code leaves an
  // empty string, which is falsy, and the dashes appear instead.
  const [codigo, setCodigo] = useState('')
  // Read out through the status role, so a screen reader hears which product was picked without
  // the focus moving.
  const [elegido, setElegido] = useState('Nada todavía')
  return (
    <Apartado titulo="Caja">
      <div className="grid gap-6 lg:grid-cols-[18rem_18rem_minmax(0,1fr)]">
        <div className="grid content-start gap-3">
          <Campo etiqueta="Recibido">
            <EntradaDinero valor={recibido} onCambio={setRecibido} />
          </Campo>
          <Importes>
            <Importe nombre="Total" monto={formatearImporte(486)} />
            <Importe
              nombre="Cambio"
              monto={formatearImporte(Math.max(0, leerImporte(recibido) - 486))}
              destacado
            />
          </Importes>
        </div>
        <div className="grid content-start gap-3">
          <p className="grid h-24 place-items-center text-3xl tracking-widest">
            {codigo.replace(/./g, '•') || '- - - -'}
          </p>
          <TecladoNumerico etiqueta="Código" valor={codigo} onCambio={setCodigo} />
        </div>
        <div className="grid min-w-0 gap-3">
          <p role="status" className="text-sm text-muted-foreground">
            {elegido}
          </p>
          <RejillaVirtual
            etiqueta="Productos"
            elementos={PRODUCTOS}
            clave={({ id }) => id}
            altoFila={5.5}
            anchoMinimo={9}
            alElegir={({ nombre }) => setElegido(nombre)}
            className="h-96"
          >
            {({ nombre, precio }) => (
              <span className="flex h-full flex-col justify-between">
                <span className="line-clamp-2 leading-tight font-medium">{nombre}</span>
                <span className="text-muted-foreground tabular-nums">{formatearImporte(precio)}</span>
              </span>
            )}
          </RejillaVirtual>
        </div>
      </div>
    </Apartado>
  )
}
