/** What a person does in a restaurant; it decides which screens open. */
export type Rol =
  | 'admin'
  | 'co_admin'
  | 'encargado'
  | 'cajero'
  | 'mesero'
  | 'cocinero'
  | 'repartidor'
  | 'call_center'
  | 'inversionista'
  | 'sin_rol'
