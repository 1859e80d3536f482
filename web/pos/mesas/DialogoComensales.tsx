import { useState } from 'react'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

const BOTONES = [1, 2, 3, 4, 5, 6, 7, 8]
const MAXIMO = 40

interface DialogoComensalesProps {
  readonly abierto: boolean
  readonly mesa: number | null
  readonly onConfirm: (comensales: number) => void
  readonly onCerrar: () => void
}

export function DialogoComensales({ abierto, ...resto }: DialogoComensalesProps) {
  return abierto && <Contando {...resto} />
}

function Contando({ mesa, onConfirm, onCerrar }: Omit<DialogoComensalesProps, 'abierto'>) {
  const [texto, setTexto] = useState('')
  const escritos = Number(texto)
  const valido = escritos >= 1 && escritos <= MAXIMO

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="¿Cuántas personas?"
      descripcion={`${mesa ? `Mesa ${mesa}. ` : ''}Cuenta a todos los que se sientan, incluidos niños.`}
      ancho="chico"
      pie={
        <Button variant="outline" onClick={onCerrar}>
          Cancelar
        </Button>
      }
    >
      <div className="grid grid-cols-4 gap-2">
        {BOTONES.map((cuantos) => (
          <Button
            key={cuantos}
            variant="outline"
            className="h-16 text-2xl font-semibold tabular-nums"
            onClick={() => onConfirm(cuantos)}
          >
            {cuantos}
          </Button>
        ))}
      </div>
      <form
        className="mt-3 flex gap-2"
        onSubmit={(evento) => {
          evento.preventDefault()
          if (valido) onConfirm(escritos)
        }}
      >
        <Entrada
          aria-label="Más de 8"
          inputMode="numeric"
          autoComplete="off"
          placeholder="Más de 8"
          value={texto}
          onChange={(evento) => setTexto(evento.target.value.replace(/\D/g, '').slice(0, 2))}
        />
        <Button type="submit" disabled={!valido}>
          Aceptar
        </Button>
      </form>
    </Dialogo>
  )
}
