/*
 * Removes a product line, or part of its quantity, in two steps that share one component: the PIN
 * first, then the reason and the quantity. With internet the PIN is checked before the second step
 * appears; without it, any PIN that is not blank passes on and is sent along with the removal. The
 * removal itself is the caller's onConfirmVoid, whose rejection either leads to a reread of the
 * line or is shown as an error.
 */
import { type KeyboardEvent, useState } from 'react'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { revisarPin } from '@/pos/cancelacion/pinDeEncargado.ts'
import { AvisoEnPapel } from '@/pos/cocina/AvisoEnPapel.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

/**
 * Measured on the text as typed, spaces included. The field takes at most 6 characters.
 */
const LARGO_MINIMO_PIN = 4

interface DialogoEliminarProductoProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly itemName: string
  /** The order that the line belongs to. */
  readonly pedido: string | undefined
  /**
   * Left out, it counts as 1, and the quantity control is not shown.
   */
  readonly maxQuantity?: number
  /** Rejects with what the cashier is to read. */
  readonly onConfirmVoid: (pin: string, razon: string, cantidad: number) => Promise<void>
  /** Reads the line again, and tells how many there are now. */
  readonly releer: () => Promise<number>
  readonly sinInternet?: boolean
}

/** Takes a line, or some of its pieces, off an account: first a manager's PIN, then the reason. */
export function DialogoEliminarProducto({ abierto, ...resto }: DialogoEliminarProductoProps) {
  // Closing unmounts the inner component, so the PIN does not survive and the next opening starts
  // at the first step.
  return abierto && <Eliminando {...resto} />
}

function Eliminando({
  onCerrar: cerrar,
  itemName,
  pedido,
  maxQuantity = 1,
  onConfirmVoid,
  releer,
  sinInternet = false,
}: Omit<DialogoEliminarProductoProps, 'abierto'>) {
  const { currentBranchId } = useBranch()
  // Moves only from 'pin' to 'razon'; the PIN stays in the state because the removal needs it
  // again.
  const [paso, setPaso] = useState<'pin' | 'razon'>('pin')
  const [pin, setPin] = useState('')
  const [razon, setRazon] = useState('')
  const [cantidad, setCantidad] = useState(1)
  const [error, setError] = useState('')
  const [ocupado, setOcupado] = useState(false)
  const { volverAVer, aviso } = useLoVisto(async () => {
    const quedan = await releer()
    // Keeps the choice within what is left: 3 chosen with 2 left becomes 2. With 0 left it stays
    // at 1, and the dialog closes below.
    setCantidad((elegida) => Math.max(1, Math.min(elegida, quedan)))
    if (quedan > 0) return `Ahora hay ${quedan} en la cuenta: quizá otra persona ya quitó lo mismo.`
    avisar.error(`${itemName} ya no está en la cuenta`, { descripcion: 'Otra persona lo quitó antes.' })
    cerrar()
    return
  })

  async function verificar(): Promise<void> {
    if (ocupado) return
    // Nothing can check the PIN now, so only a blank one is held back: four spaces enable the
    // button but end in the error here.
    if (sinInternet) {
      if (pin.trim()) setPaso('razon')
      setError(pin.trim() ? '' : 'Ingresa el PIN')
      return
    }
    if (pin.length < LARGO_MINIMO_PIN) return
    setOcupado(true)
    const fallo = await revisarPin(pin, currentBranchId, 'No se pudo validar el código')
    setOcupado(false)
    setError(fallo?.mensaje ?? '')
    // Only a wrong PIN is erased. After another failure, such as a check that could not be made,
    // it stays for a new try.
    if (!fallo) setPaso('razon')
    else if (fallo.equivocado) setPin('')
  }

  async function eliminar(): Promise<void> {
    // Enter in the text area calls this directly, past the disabled button, so a running removal
    // and an empty reason have to be stopped here too.
    if (ocupado) return
    if (!razon.trim()) {
      setError('Debe ingresar una razón')
      return
    }
    setOcupado(true)
    try {
      // maxQuantity may have dropped since the choice was made: 3 chosen with a maximum of 2 sends
      // 2.
      await onConfirmVoid(pin, razon.trim(), Math.min(cantidad, maxQuantity))
      cerrar()
    } catch (causa) {
      // A line that changed meanwhile is read again and explained by the notice, instead of
      // showing the error's own words.
      if (esCambio(causa)) await volverAVer()
      else setError(palabrasDelError(causa, 'Error al eliminar el producto'))
      // Released only after a failure, and after the reread, so that nothing is sent while the
      // quantity is being brought up to date.
      setOcupado(false)
    }
  }

  if (paso === 'pin') {
    return (
      <DialogoFormulario
        titulo="Eliminar Producto"
        descripcion={
          sinInternet
            ? 'Sin internet: el PIN se revisa al sincronizar. Si es incorrecto, la cancelación queda "Por resolver".'
            : 'Ingrese el código de autorización para eliminar este producto.'
        }
        ancho="chico"
        accion={ocupado ? 'Verificando...' : 'Verificar'}
        disabled={pin.length < LARGO_MINIMO_PIN}
        ocupado={ocupado}
        onEnviar={verificar}
        onCerrar={cerrar}
      >
        <Campo etiqueta="Código de eliminación" error={error || undefined}>
          <Entrada
            autoFocus
            type="password"
            inputMode="numeric"
            autoComplete="off"
            maxLength={6}
            placeholder="Ingrese el código"
            value={pin}
            onChange={(evento) => setPin(evento.target.value)}
          />
        </Campo>
      </DialogoFormulario>
    )
  }

  function alTeclear(evento: KeyboardEvent): void {
    // Shift+Enter still makes a new line, and an Enter that confirms a composed character must not
    // remove anything.
    if (evento.key !== 'Enter' || evento.shiftKey || evento.nativeEvent.isComposing) return
    evento.preventDefault()
    void eliminar()
  }

  return (
    <DialogoFormulario
      titulo="Eliminar Producto"
      descripcion={`Eliminando: ${itemName}`}
      ancho="chico"
      accion={
        ocupado ? 'Eliminando...' : maxQuantity > 1 ? `Eliminar ${cantidad} de ${maxQuantity}` : 'Eliminar'
      }
      destructiva
      disabled={!razon.trim()}
      ocupado={ocupado}
      onEnviar={eliminar}
      onCerrar={cerrar}
      className="gap-5"
    >
      <p className="rounded-xl bg-muted px-4 py-3 text-sm">
        Producto: <span className="font-semibold">{itemName}</span>
      </p>
      {maxQuantity > 1 && (
        <ConjuntoCampos disabled={ocupado}>
          <legend className="mb-2 text-sm font-medium">¿Cuántos eliminar? (hay {maxQuantity})</legend>
          <div className="flex items-center gap-2 text-lg">
            <ControlCantidad
              cantidad={cantidad}
              minimo={1}
              maximo={maxQuantity}
              onCambio={(cambio) => setCantidad(cantidad + cambio)}
            />
            <Button
              variant="outline"
              className="ml-auto"
              disabled={cantidad >= maxQuantity}
              onClick={() => setCantidad(maxQuantity)}
            >
              Todos
            </Button>
          </div>
        </ConjuntoCampos>
      )}
      {aviso}
      <AvisoEnPapel pedidos={pedido ? [pedido] : []} />
      <Campo etiqueta="Razón de la eliminación *" error={error || undefined}>
        <AreaTexto
          autoFocus
          rows={3}
          readOnly={ocupado}
          value={razon}
          onChange={(evento) => setRazon(evento.target.value)}
          onKeyDown={alTeclear}
          placeholder="Ej: Cliente cambió de opinión, error de captura..."
        />
      </Campo>
    </DialogoFormulario>
  )
}
