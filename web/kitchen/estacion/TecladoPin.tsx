import { ChefHat } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cuantos } from '@/core/texto/cuantos.ts'
import { Button } from '@/ui/Button.tsx'
import { TecladoNumerico } from '@/ui/TecladoNumerico.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

const MINIMO = 4
const DURACION_ERROR_MS = 500
/** The way in stays in sight on a tablet that lies on its side. */
const ALTO = 'h-[clamp(3rem,9dvh,4.5rem)]'

interface TecladoPinProps {
  readonly titulo: string
  readonly subtitulo: string
  /** Whether the PIN is right; a failure counts as a no. */
  readonly validar: (pin: string) => Promise<boolean>
}

/** Asks for a PIN on a screen that fingers use. */
export function TecladoPin({ titulo, subtitulo, validar }: TecladoPinProps) {
  const [pin, setPin] = useState('')
  const [incorrecto, setIncorrecto] = useState(false)

  useEffect(() => {
    if (!incorrecto) return
    const reloj = setTimeout(() => {
      setPin('')
      setIncorrecto(false)
    }, DURACION_ERROR_MS)
    return () => clearTimeout(reloj)
  }, [incorrecto])

  const [revisando, entrar] = useTarea(async () => {
    if (pin.length < MINIMO || revisando) return
    const correcto = await validar(pin).catch(() => false)
    setIncorrecto(!correcto)
  })

  return (
    <main className="grid min-h-dvh place-items-center p-4">
      <div className="w-full max-w-sm animate-tardar text-center opacity-0">
        <ChefHat
          aria-hidden
          className="mx-auto mb-3 size-12 text-enfasis [@media(max-height:42rem)]:hidden"
          strokeWidth={1.5}
        />
        <h1 className="text-2xl font-semibold text-balance">{titulo}</h1>
        <p className="mt-1 text-muted-foreground">{subtitulo}</p>
        <output
          aria-label={cuantos(pin.length, 'número')}
          className={unirClases(
            'mt-4 grid place-items-center rounded-2xl border-2 bg-card font-mono text-4xl tracking-[0.3em]',
            ALTO,
            incorrecto ? 'border-destructive text-destructive' : 'text-foreground',
          )}
        >
          {pin ? '•'.repeat(pin.length) : <span className="text-muted-foreground">- - - -</span>}
        </output>
        <p role="alert" className="h-7 pt-1 font-medium text-destructive">
          {incorrecto && 'PIN incorrecto'}
        </p>
        <TecladoNumerico
          etiqueta="PIN"
          valor={pin}
          onCambio={(nuevo) => {
            // Whoever types on after a wrong PIN has begun the next one.
            setPin(incorrecto ? nuevo.slice(pin.length) : nuevo)
            setIncorrecto(false)
          }}
          alConfirmar={entrar}
          className="gap-3 [&_button]:h-[clamp(3rem,9dvh,4.5rem)] [&_button]:text-2xl [&_button]:tracking-tight"
        />
        <Button
          ocupado={revisando}
          disabled={pin.length < MINIMO}
          onClick={entrar}
          className={unirClases('mt-3 w-full text-2xl', ALTO)}
        >
          Entrar
        </Button>
      </div>
    </main>
  )
}
