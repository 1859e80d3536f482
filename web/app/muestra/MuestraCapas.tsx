/*
 * Opens each kind of layer from a button: dialog, side sheet, full layer, question, popover, menu,
 * hint and notices, with a command list standing open below. The main component keeps the state of
 * the dialog, the sheet and the full layer, while the menu and the form keep theirs in the two
 * helpers further down. Questions and notices are plain calls that need no state here.
 */
import { Archive, Copy, Pencil, Printer, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CapaCompleta } from '@/ui/CapaCompleta.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Hoja } from '@/ui/Hoja.tsx'
import {
  Menu,
  MenuContenido,
  MenuDisparador,
  MenuItem,
  MenuOpcion,
  MenuSeparador,
  MenuTitulo,
} from '@/ui/Menu.tsx'
import {
  BuscadorComandos,
  Comando,
  GrupoComandos,
  ListaComandos,
  MenuComandos,
  SinComandos,
} from '@/ui/MenuComandos.tsx'
import { Sugerencia } from '@/ui/Sugerencia.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * The question's answer is not used, so accepting it deletes nothing, and the action on the notice
 * is likewise empty. These samples show how the layers look and open, without touching any data.
 */
export function MuestraCapas() {
  // The form is mounted only while this is true. Closing it throws its state away, so the next
  // opening begins with an empty name.
  const [dialogo, setDialogo] = useState(false)
  // One value says both whether the sheet is open and from which side it comes: null is closed.
  // Two separate flags could contradict each other.
  const [hoja, setHoja] = useState<'derecha' | 'abajo' | null>(null)
  // As with the dialog, the layer exists only while this is true. Its own close callback and the
  // button inside it both end here.
  const [completa, setCompleta] = useState(false)
  // The sheet, unlike the dialog and the full layer, stays mounted and is told through a prop
  // whether it is open. When closed it has no side, and null becomes undefined because the prop is
  // passed as if it were left out. Any change it reports closes it, since opening is done by the
  // two buttons.
  return (
    <Apartado titulo="Lo que se abre">
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" onClick={() => setDialogo(true)}>
          Diálogo
        </Button>
        <Button variant="outline" onClick={() => setHoja('derecha')}>
          Hoja
        </Button>
        <Button variant="outline" onClick={() => setHoja('abajo')}>
          Hoja desde abajo
        </Button>
        <Button variant="outline" onClick={() => setCompleta(true)}>
          Capa completa
        </Button>
        <Button
          variant="outline"
          onClick={() =>
            confirmar({
              titulo: '¿Eliminar el platillo?',
              texto: 'Las ventas anteriores lo conservan.',
              accion: 'Eliminar',
              destructiva: true,
            })
          }
        >
          Pregunta
        </Button>
        <Emergente>
          <EmergenteDisparador asChild>
            <Button variant="outline">Emergente</Button>
          </EmergenteDisparador>
          <EmergenteContenido align="start" aria-label="Cambiar el precio">
            <Campo etiqueta="Precio nuevo">
              <Entrada inputMode="decimal" />
            </Campo>
          </EmergenteContenido>
        </Emergente>
        <MenuDeEjemplo />
        <Sugerencia texto="Imprime la cuenta sin cerrarla">
          <Button variant="outline" size="icon" aria-label="Imprimir la cuenta">
            <Printer aria-hidden />
          </Button>
        </Sugerencia>
      </div>
      <div className="flex flex-wrap gap-2">
        <Button variant="secondary" onClick={() => avisar.exito('Platillo guardado')}>
          Éxito
        </Button>
        <Button
          variant="secondary"
          onClick={() =>
            avisar.error('No se pudo guardar', {
              descripcion: 'Sigue aquí lo que escribiste. Intenta otra vez.',
            })
          }
        >
          Error
        </Button>
        <Button variant="secondary" onClick={() => avisar.alerta('Queda poco aguacate')}>
          Alerta
        </Button>
        <Button
          variant="secondary"
          onClick={() =>
            avisar.nota('Cuenta movida a la mesa 8', { accion: { texto: 'Deshacer', alPulsar: () => {} } })
          }
        >
          Nota con acción
        </Button>
      </div>
      <Tarjeta className="max-w-xl p-0">
        <MenuComandos label="Buscar un platillo">
          <BuscadorComandos placeholder="Busca un platillo" />
          <ListaComandos>
            <SinComandos>Sin resultados. Prueba con otra palabra.</SinComandos>
            <GrupoComandos heading="Platillos">
              <Comando>Tacos al pastor</Comando>
              <Comando>Arrachera al carbón</Comando>
              <Comando disabled>Pozole (agotado)</Comando>
            </GrupoComandos>
          </ListaComandos>
        </MenuComandos>
      </Tarjeta>

      {dialogo && <FormularioDeEjemplo onCerrar={() => setDialogo(false)} />}
      <Hoja
        abierta={hoja !== null}
        onCambio={() => setHoja(null)}
        lado={hoja ?? undefined}
        titulo="Cuenta de la mesa 4"
      >
        <div className="grid gap-4 p-5">
          <h3 className="text-lg font-semibold">Mesa 4</h3>
          <p className="text-sm text-muted-foreground">Dos personas · $486.50</p>
          <Button variant="outline" onClick={() => setHoja(null)}>
            Cerrar
          </Button>
        </div>
      </Hoja>
      {completa && (
        <CapaCompleta etiqueta="Mesa 4" onCerrar={() => setCompleta(false)}>
          <div className="grid justify-items-start gap-4 p-5">
            <h3 className="text-lg font-semibold">Mesa 4</h3>
            <Button variant="outline" onClick={() => setCompleta(false)}>
              Cerrar
            </Button>
          </div>
        </CapaCompleta>
      )}
    </Apartado>
  )
}

/**
 * A form that saves nothing. Sending it waits two seconds, long enough to see the dialog while it
 * works, and then calls the same callback that closes it by hand.
 */
function FormularioDeEjemplo({ onCerrar }: { readonly onCerrar: () => void }) {
  // Held here because the send button depends on it: an empty name disables it, while any
  // character, even a space, enables it. The price is not held and does not count.
  const [nombre, setNombre] = useState('')
  // The promise handed back includes the closing, so it settles only after the callback has run.
  // Returning it lets the dialog follow the sending from start to end.
  return (
    <DialogoFormulario
      titulo="Nuevo platillo"
      descripcion="Aparece en la caja en cuanto lo guardas."
      accion="Guardar"
      disabled={!nombre}
      onEnviar={() => new Promise<void>((listo) => setTimeout(listo, 2_000)).then(onCerrar)}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Nombre">
        <Entrada autoFocus value={nombre} onChange={({ target }) => setNombre(target.value)} />
      </Campo>
      <Campo etiqueta="Precio">
        <Entrada inputMode="decimal" />
      </Campo>
    </DialogoFormulario>
  )
}

/**
 * A menu with plain actions, a disabled one, a choice between two orders and a destructive entry
 * set apart by colour. Only the choice does something; the actions have no handler.
 */
function MenuDeEjemplo() {
  // Exactly one option is marked, the one equal to this value. Choosing "precio" marks it and
  // unmarks "nombre" in the same render.
  const [orden, setOrden] = useState('nombre')
  // The option's word is at once its key, its value and part of its label, so the entries of that
  // short list must stay distinct and readable.
  return (
    <Menu>
      <MenuDisparador asChild>
        <Button variant="outline">Menú</Button>
      </MenuDisparador>
      <MenuContenido align="start">
        <MenuTitulo>Platillo</MenuTitulo>
        <MenuItem>
          <Pencil aria-hidden />
          Editar
        </MenuItem>
        <MenuItem>
          <Copy aria-hidden />
          Duplicar
        </MenuItem>
        <MenuItem disabled>
          <Archive aria-hidden />
          Archivar
        </MenuItem>
        <MenuSeparador />
        <MenuTitulo>Ordenar por</MenuTitulo>
        {['nombre', 'precio'].map((opcion) => (
          <MenuOpcion key={opcion} elegida={opcion === orden} onSelect={() => setOrden(opcion)}>
            Por {opcion}
          </MenuOpcion>
        ))}
        <MenuSeparador />
        <MenuItem className="text-destructive [&_svg]:text-destructive">
          <Trash2 aria-hidden />
          Eliminar
        </MenuItem>
      </MenuContenido>
    </Menu>
  )
}
