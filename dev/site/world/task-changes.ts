import { newProject } from './new-project';
import { newTask } from './new-task';
import type { Comment, Installation, Person, Project, Task, Tasklist } from './records';
import type { World } from './world';

export type NewTask = Partial<
  Omit<Task, 'id' | 'projectId' | 'tasklistId' | 'status' | 'createdAt' | 'createdById'>
> & { name: string };

/** One person's own tasks: no team, no client and no files. */
function personalProject({ id, companyId }: Person): Omit<Project, 'id'> {
  return {
    ...newProject('My tasks', companyId, [id]),
    color: '#7a869a',
    isPersonal: true,
    isBillable: false,
    directFileUploadsEnabled: false,
    activePages: { time: true, files: false, tasks: true },
  };
}

export class TaskChanges {
  constructor(private readonly world: World) {}

  /** Where a task lands when only its project was named: the first open list, made when missing. */
  defaultListOf(installation: Installation, project: Project): Tasklist {
    return (
      installation.tasklists.find(
        (list) => list.projectId === project.id && list.status === 'active',
      ) ??
      installation.tasklists.add({
        projectId: project.id,
        name: 'General tasks',
        isBillable: project.isBillable,
        status: 'active',
      })
    );
  }

  /** Personal tasks stand in a list of the person's own that no project list shows. */
  personalListOf(installation: Installation, person: Person): Tasklist {
    const project =
      installation.projects.find(({ isPersonal, memberIds }) => {
        return isPersonal && memberIds.includes(person.id);
      }) ?? installation.projects.add(personalProject(person));
    return this.defaultListOf(installation, project);
  }

  create(installation: Installation, person: Person, list: Tasklist, fields: NewTask): Task {
    const plain = newTask(list, fields.name, person, this.world.now());
    const task = installation.tasks.add({ ...plain, ...fields });
    this.announce(installation, task, 'added', person);
    return task;
  }

  complete(installation: Installation, task: Task, person: Person): void {
    task.status = 'completed';
    task.progress = 100;
    task.completedAt = this.world.now().toISOString();
    this.touch(installation, task, 'completed', person);
  }

  reopen(installation: Installation, task: Task, person: Person): void {
    task.status = 'new';
    task.progress = 0;
    task.completedAt = undefined;
    this.touch(installation, task, 'reopened', person);
  }

  remove(installation: Installation, task: Task, person: Person): void {
    task.status = 'deleted';
    this.touch(installation, task, 'deleted', person);
  }

  edit(
    installation: Installation,
    task: Task,
    fields: Partial<Omit<Task, 'id' | 'status'>>,
    person: Person,
  ): void {
    Object.assign(task, fields);
    this.touch(installation, task, 'edited', person);
  }

  comment(installation: Installation, task: Task, author: Person, text: string): Comment {
    const at = this.world.now().toISOString();
    const comment = installation.comments.add({ taskId: task.id, authorId: author.id, at, text });
    this.world.announce({
      installation,
      itemType: 'comment',
      actionType: 'added',
      itemId: comment.id,
      userId: author.id,
      extraInfo: { taskId: task.id, projectId: task.projectId },
    });
    return comment;
  }

  private touch(installation: Installation, task: Task, actionType: string, person: Person): void {
    task.updatedAt = this.world.now().toISOString();
    this.announce(installation, task, actionType, person);
  }

  private announce(
    installation: Installation,
    task: Task,
    actionType: string,
    person: Person,
  ): void {
    this.world.announce({
      installation,
      itemType: 'task',
      actionType,
      itemId: task.id,
      userId: person.id,
      extraInfo: { projectId: task.projectId, tasklistId: task.tasklistId },
    });
  }
}
