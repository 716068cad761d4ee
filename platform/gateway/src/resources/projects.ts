/*
 * Stores each user's projects in `Records` and serves routes to list, create, change and delete
 * them. The records are returned so that other resources can work with the same projects. They
 * also follow the devices: when a device is removed, it disappears from the projects of its user.
 */
import { Fields, isListOf, isObject, isText, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { pageOf } from '../server/pages';
import { Records } from '../server/records';
import type { Devices } from './devices';

export interface Project {
  id: string;
  /** Clients don't show a project without a name. */
  name: string | null;
  icon: string | null;
  description: string | null;
  /** Instructions for the agent in all threads of the project. */
  instructions: string | null;
  /** The folder of the project on each device that has it. */
  devices: readonly { device_id: string; workdir: string }[];
  created_at: string;
  updated_at: string;
}

export type Projects = Records<Project>;

export function serveProjects(gateway: Gateway, devices: Devices): Projects {
  const { http, clock, newId } = gateway;
  const records = new Records<Project>(gateway, {
    name: 'projects',
    id: (project) => project.id,
    missing: ['PROJECT_NOT_FOUND', 'This project no longer exists.'],
    updated: (project) => ({ type: 'project.updated', project }),
    // A removal is announced as an update that takes the name away, and since clients hide
    // projects without a name, they need no separate event for it.
    removed: (project) => ({ type: 'project.updated', project: { ...project, name: null } }),
  });
  devices.records.onRemove((userId, { device_id }) => {
    for (const { id, devices } of records.list(userId)) {
      const others = devices.filter((device) => device.device_id !== device_id);
      // Projects that never had the device are left alone, so no change is recorded for them. With
      // devices A and B, removing A leaves one of two, and the project is changed.
      if (others.length < devices.length) records.change(userId, id, { devices: others });
    }
  });

  http.on('GET /api/projects?named&limit&offset', ({ query }, { userId }) => {
    const named = query.get('named');
    // Without `named`, all projects pass. The text true keeps those with a name, and any other
    // text keeps those without one.
    const projects = records
      .list(userId)
      .filter(({ name }) => named === null || (name !== null) === (named === 'true'));
    // The total counts what passed the filter, not just the returned page.
    return { projects: pageOf(projects, query), total_count: projects.length };
  });

  http.on('POST /api/projects name icon description devices', ({ body }, { userId }) => {
    const content = {
      id: newId(),
      name: body.get('name', isText),
      icon: body.get('icon', isText),
      description: body.get('description', isText),
      instructions: null,
      devices: readDevices(body),
      created_at: clock.timestamp(),
    };
    return { project: records.put(userId, content) };
  });

  // A given device list replaces the old one as a whole. The `has` check keeps a request that just
  // changes the name from having to send devices as well.
  http.on('PATCH /api/projects/{id} name icon description instructions devices', ({ params, body }, { userId }) => ({
    project: records.change(userId, params.id, {
      ...body.given({ name: isText, icon: isText, description: isText, instructions: isText }),
      ...(body.has('devices') && { devices: readDevices(body) }),
    }),
  }));

  http.on('DELETE /api/projects/{id}', ({ params }, { userId }) => records.remove(userId, params.id));

  return records;
}

/**
 * Builds new objects from the two checked fields. A device that is listed twice stays listed
 * twice.
 */
function readDevices(body: Fields): Project['devices'] {
  return body.need('devices', isListOf(isObject)).map((device) => {
    const fields = new Fields(device, ['device_id', 'workdir']);
    return { device_id: fields.need('device_id', isUuid), workdir: fields.need('workdir', isText) };
  });
}
