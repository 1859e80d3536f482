import { Check, StickyNote, Trash2 } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { type LineaComanda, montoLinea, precioUnitarioLinea } from '@/service/comanda/LineaComanda.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface LineaResumenProps {
  readonly linea: LineaComanda
  /** It has run out since it was chosen. */
  readonly agotado: boolean
  readonly onPiezas: (cambio: 1 | -1) => void
  readonly onNota: (nota: string) => void
  readonly onQuitar: () => void
}

/** One line of the round before it is sent. */
export function LineaResumen({ linea, agotado, onPiezas, onNota, onQuitar }: LineaResumenProps) {
  const { product, protein, promocion, notes, quantity } = linea
  const [anotando, setAnotando] = useState(false)
  const gratis = promocion !== null && promocion.precio === 0

  return (
    <li className="grid gap-2 px-4 py-3">
      <div className="flex items-start gap-3">
        <span className="grid size-11 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground">
          <Foto url={product.image_url} medida={160} />
        </span>
        <div className="grid min-w-0 flex-1 gap-0.5">
          <p className="text-sm font-medium text-pretty">
            {product.name} {agotado && <Insignia tono="peligro">Agotado</Insignia>}
          </p>
          {promocion ? (
            <p className="flex flex-wrap gap-1">
              <Insignia>{promocion.nombre}</Insignia>
              {gratis && <Insignia tono="exito">GRATIS</Insignia>}
            </p>
          ) : (
            <p className="text-sm text-muted-foreground tabular-nums">
              {protein && `${protein.name} · `}
              {formatearImporte(precioUnitarioLinea(linea))} c/u
            </p>
          )}
          {notes && !anotando && <p className="text-sm text-pretty text-muted-foreground italic">{notes}</p>}
        </div>
        {!gratis && (
          <span className="text-sm font-semibold tabular-nums">{formatearImporte(montoLinea(linea))}</span>
        )}
        {promocion && (
          <BotonEliminar etiqueta={`Eliminar la promoción ${promocion.nombre}`} onClick={onQuitar} />
        )}
      </div>
      {anotando && (
        <Nota
          nombre={product.name}
          nota={notes}
          onGuardar={(nota) => {
            onNota(nota)
            setAnotando(false)
          }}
        />
      )}
      {!promocion && (
        <div className="flex items-center gap-1">
          <span className="flex-1">
            <ControlCantidad de={product.name} cantidad={quantity} onCambio={onPiezas} />
          </span>
          {!anotando && (
            <BotonIcono
              icono={StickyNote}
              etiqueta={`Nota de ${product.name}`}
              className="text-muted-foreground"
              onClick={() => setAnotando(true)}
            />
          )}
          <BotonEliminar etiqueta={`Eliminar ${product.name}`} onClick={onQuitar} />
        </div>
      )}
    </li>
  )
}

function BotonEliminar({ etiqueta, onClick }: { readonly etiqueta: string; readonly onClick: () => void }) {
  return (
    <BotonIcono
      icono={Trash2}
      etiqueta={etiqueta}
      className="-my-1 text-muted-foreground"
      onClick={onClick}
    />
  )
}

interface NotaProps {
  readonly nombre: string
  readonly nota: string
  readonly onGuardar: (nota: string) => void
}

function Nota({ nombre, nota, onGuardar }: NotaProps) {
  const [texto, setTexto] = useState(nota)
  function guardar(evento: FormEvent): void {
    evento.preventDefault()
    onGuardar(texto)
  }
  return (
    <form onSubmit={guardar} className="flex gap-2">
      <Entrada
        autoFocus
        aria-label={`Nota de ${nombre}`}
        placeholder="Agregar nota..."
        value={texto}
        onChange={(evento) => setTexto(evento.target.value)}
      />
      <BotonIcono icono={Check} variant="default" type="submit" etiqueta="Guardar la nota" />
    </form>
  )
}
