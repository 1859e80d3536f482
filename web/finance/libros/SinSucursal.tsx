/** In place of a branch's books. */
export const SinSucursal = () => <p className="text-muted-foreground">Elige una sucursal.</p>
