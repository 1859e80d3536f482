/*
 * Wraps `Entrada` with a button that switches the input's type between password and text, keeping
 * only that choice as state; the typed value stays with whoever passes the props.
 */
import { Eye, EyeOff } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'

/** A password, hidden until the person asks to see it. */
export function EntradaClave(props: Omit<ComponentProps<'input'>, 'type'>) {
  const [visible, setVisible] = useState(false)
  const Icono = visible ? EyeOff : Eye
  // The caller's props are spread first, so type, capitalisation, spell checking and `className`
  // set after them win.
  return (
    <div className="relative">
      <Entrada
        {...props}
        type={visible ? 'text' : 'password'}
        autoCapitalize="none"
        spellCheck={false}
        className="pr-12"
      />
      <button
        type="button"
        aria-label={visible ? 'Ocultar contraseña' : 'Mostrar contraseña'}
        aria-pressed={visible}
        onClick={() => setVisible(!visible)}
        className="absolute inset-y-0 right-0 grid w-11 place-items-center rounded-lg text-muted-foreground hover:text-foreground"
      >
        <Icono className="size-4.5" aria-hidden />
      </button>
    </div>
  )
}
